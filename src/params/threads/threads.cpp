/*
 * Names the thread for a colour. Charts come from embedded texts and from the tables of
 * machine-file formats, and each is built on first use and then kept for the life of the program.
 * A lookup goes through all charts for exactly the colour, the wanted range first, and only then
 * takes the nearest thread of one chart. The matches handed out are views into these kept charts,
 * so the charts must not change or move once built.
 */
#include "params/threads/threads.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "base/embedded.h"
#include "base/numbers.h"
#include "params/threads/chart_text.h"
#include "params/threads/thread_palettes.h"

namespace purnel {

namespace {

struct ChartTitle {
  std::string_view id;
  std::string_view brand;
  std::string_view line;
};

// The position here is the index that `ThreadRange::chart` holds, so a new entry anywhere but at
// the end shifts the meaning of those after it. The id is also the name of the chart's text.
constexpr ChartTitle chart_directory[] = {
    {"anchor", "Anchor", ""},
    {"coats-alcazar", "Coats", "Alcazar"},
    {"coats-sylko-usa", "Coats", "Sylko USA"},
    {"dmc", "DMC", ""},
    {"fil-tec-glide", "Fil-Tec", "Glide"},
    {"floriani-polyester", "Floriani", "Polyester"},
    {"gunold-polyester", "Gunold", "Polyester"},
    {"gutermann-creativ-dekor", "Gütermann", "Creativ Dekor"},
    {"hemingworth", "Hemingworth", ""},
    {"isacord-polyester", "Isacord", "Polyester"},
    {"madeira-burmilana", "Madeira", "Burmilana"},
    {"madeira-rayon", "Madeira", "Rayon"},
    {"marathon-polyester", "Marathon", "Polyester"},
    {"marathon-rayon", "Marathon", "Rayon"},
    {"mettler-poly-sheen", "Mettler", "Poly Sheen"},
    {"robison-anton-polyester", "Robison-Anton", "Polyester"},
    {"robison-anton-rayon", "Robison-Anton", "Rayon"},
    {"simthread-polyester", "Simthread", "Polyester"},
    {"sulky-polyester", "Sulky", "Polyester"},
    {"sulky-rayon", "Sulky", "Rayon"},
    {"wonderfil-polyester", "WonderFil", "Polyester"},
};

std::string_view chart_text(std::string_view id) {
  return embedded_text("params/threads/" + std::string(id) + ".txt");
}

ThreadChart read_chart(const ChartTitle& title) {
  std::string name(title.brand);
  if (!title.line.empty()) name.append(" ").append(title.line);
  return {std::string(title.id), std::string(title.brand), std::string(title.line), name,
          parse_palette_text(chart_text(title.id))};
}

/// The threads that a machine-file format numbers, without the entry 0 that names none.
ThreadChart format_palette(std::string_view brand, std::span<const PaletteThread> table) {
  // `id`, `brand` and `line` stay empty: matches use only `name`. The table needs at least its
  // entry 0, or `subspan(1)` would reach past its end.
  ThreadChart chart;
  chart.name = brand;
  for (const PaletteThread& thread : table.subspan(1)) {
    chart.threads.push_back(
        {std::string(thread.code), std::string(thread.name), thread.colour, srgb_to_lab(thread.colour)});
  }
  return chart;
}

const ThreadChart& pec_palette() {
  static const ThreadChart chart = [] {
    ThreadChart palette = format_palette("Brother", pec_thread_table());
    for (ThreadColour& thread : palette.threads) {
      // Replaces whatever code the table gave; a colour without a catalogue code ends up with an
      // empty one, which `match` turns into none.
      thread.code = brother_thread_code(thread.colour).value_or("");
    }
    return palette;
  }();
  return chart;
}

const ThreadChart& janome_palette() {
  static const ThreadChart chart = format_palette("Janome", janome_thread_table());
  return chart;
}

/// Polyneon's names by their codes. They come from a chart of their own, so a name counts only where the
/// colour that stands beside it agrees with the table's.
std::map<std::string_view, std::string_view> polyneon_chart(const std::vector<ChartLine>& table) {
  // In units of `ciede2000`, so far more than the eye can just tell: two charts of one thread
  // seldom give quite the same colour.
  constexpr double agreement = 10;
  std::map<std::string_view, std::string_view> names;
  for (const ChartLine& line : parse_chart_lines(chart_text("madeira-polyneon"))) {
    auto entry = std::ranges::find(table, line.code, &ChartLine::code);
    // Codes that the table lacks are dropped here, so the names never add a thread to the palette.
    if (entry == table.end() || line.name.empty()) continue;
    if (ciede2000(srgb_to_lab(line.colour), srgb_to_lab(entry->colour)) < agreement)
      names[line.code] = line.name;
  }
  return names;
}

const ThreadChart& polyneon_palette() {
  static const ThreadChart chart = [] {
    const std::vector<ChartLine> table = parse_chart_lines(chart_text("madeira-polyneon-colours"));
    const auto names = polyneon_chart(table);
    ThreadChart range;
    range.name = "Madeira";
    for (const ChartLine& line : table) {
      // A thread whose name was missing or didn't agree in colour still gets listed, under the
      // name of the range.
      std::string name(names.contains(line.code) ? names.at(line.code) : "Polyneon");
      range.threads.push_back({std::string(line.code), name, line.colour, srgb_to_lab(line.colour)});
    }
    return range;
  }();
  return chart;
}

/// Null for a chart that doesn't exist.
const ThreadChart* chart_of(ThreadRange range) {
  switch (range.kind) {
    case ThreadRange::Kind::Brother:
      return &pec_palette();
    case ThreadRange::Kind::Janome:
      return &janome_palette();
    case ThreadRange::Kind::Polyneon:
      return &polyneon_palette();
    case ThreadRange::Kind::Chart:
      break;
  }
  // The index may come from outside the directory's range: with its 21 charts, 20 is the last that
  // gives one and 21 gives null.
  return range.chart < thread_charts().size() ? &thread_charts()[range.chart] : nullptr;
}

// The result only points into `chart`, which must therefore be one of the kept charts, never a
// temporary.
ThreadMatch match(const ThreadChart& chart, const ThreadColour& thread) {
  ThreadMatch found{chart.name, thread.name, std::nullopt};
  if (!thread.code.empty()) found.code = thread.code;
  return found;
}

// Compares the levels themselves, not the L*a*b* values. Of several threads with one colour, the
// first in the chart wins.
std::optional<ThreadMatch> exact_thread(const ThreadChart& chart, Rgb colour) {
  auto thread = std::ranges::find(chart.threads, colour, &ThreadColour::colour);
  if (thread == chart.threads.end()) return std::nullopt;
  return match(chart, *thread);
}

/// The first of equally near ones. The chart must have threads.
ThreadMatch nearest_thread(const ThreadChart& chart, Rgb colour) {
  Lab wanted = srgb_to_lab(colour);
  auto difference = [&](const ThreadColour& thread) {
    // The cloth entry is infinitely far from everything, so no ordinary colour lands on it by
    // being near. `exact_thread` has no such exception, so the cloth's own colour still finds its
    // entry.
    return thread.colour == applique_cloth ? HUGE_VAL : ciede2000(wanted, thread.lab);
  };
  return match(chart, *std::ranges::min_element(chart.threads, total_less, difference));
}

}  // namespace

const std::vector<ThreadChart>& thread_charts() {
  static const std::vector<ThreadChart> charts = [] {
    std::vector<ThreadChart> all;
    for (const ChartTitle& title : chart_directory) all.push_back(read_chart(title));
    return all;
  }();
  return charts;
}

const ThreadChart& matching_chart(ThreadRange range) {
  const ThreadChart* wanted = chart_of(range);
  // Covers both a chart index that doesn't exist and a chart without threads, so that
  // `nearest_thread` gets something to choose from.
  return wanted && !wanted->threads.empty() ? *wanted : pec_palette();
}

ThreadMatch thread_for_colour(ThreadRange range, Rgb colour) {
  std::vector<const ThreadChart*> charts;
  const ThreadChart* wanted = chart_of(range);
  // First in the list, so its thread wins where several ranges have the colour. It turns up again
  // further down, which costs a second search but can't change the result.
  if (wanted) charts.push_back(wanted);
  charts.insert(charts.end(), {&pec_palette(), &janome_palette(), &polyneon_palette()});
  for (const ThreadChart& chart : thread_charts()) charts.push_back(&chart);
  for (const ThreadChart* chart : charts) {
    // The answer may belong to another brand than the one asked for: a colour that only Janome's
    // table has gives a Janome thread even when the range is DMC.
    if (std::optional<ThreadMatch> thread = exact_thread(*chart, colour)) return *thread;
  }
  return nearest_thread(matching_chart(range), colour);
}

}  // namespace purnel
