/*
 * Builds the worksheet page. `worksheet_html` counts each block's stitches, trims and thread
 * change, turns them into times, and lets `filled_page` put these, the thread names and the
 * pictures into an embedded template. One `ThreadNames` serves both the thread list and the table
 * rows, so a colour is looked up once. Values go into the page as they are, so text from the input
 * has to be escaped before. Pictures of the single steps are drawn under a budget of their own,
 * and the rows cope with having fewer pictures than blocks.
 */
#include "output/worksheet.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "base/budget.h"
#include "base/embedded.h"
#include "base/encodings/base64.h"
#include "base/numbers.h"
#include "base/parallel.h"
#include "base/text/printable.h"
#include "checks/hoop_fit.h"
#include "geom/box.h"
#include "output/preview.h"
#include "output/preview_canvas.h"

namespace purnel {

namespace {

// Stands in for a speed that is zero, negative, infinite or not a number.
constexpr double default_speed = 400;
// Both are also handed to the page as values, so a change here reaches the template too.
constexpr double change_seconds = 30, trim_seconds = 8;

/// The page is copied a few times on its way into a file.
constexpr double steps_per_byte = 3;

// Goes through the text once, so an ampersand that it has written itself is not escaped again.
// Both kinds of quotes are replaced, which lets the result stand in an attribute as well. Other
// bytes pass unchanged, so UTF-8 stays whole.
std::string escape_html(std::string_view text) {
  std::string escaped;
  for (char c : text) {
    switch (c) {
      case '&':
        escaped += "&amp;";
        break;
      case '<':
        escaped += "&lt;";
        break;
      case '>':
        escaped += "&gt;";
        break;
      case '"':
        escaped += "&quot;";
        break;
      case '\'':
        escaped += "&#39;";
        break;
      default:
        escaped += c;
    }
  }
  return escaped;
}

/// A name kept apart from what stands around it, which may run the other way.
std::string name_html(std::string_view name) {
  // The name is shortened before it is escaped; the other way round the cut could fall inside an
  // entity such as "&amp;".
  return name.empty() ? "" : "<bdi>" + escape_html(abridged(name)) + "</bdi>";
}

/// Brand and code.
std::string thread_details(const MachineThread& thread) {
  // For a thread without a name `ThreadNames` has moved the code into the name, so only the brand
  // is left here.
  return name_html(thread.brand) + " " + name_html(thread.code);
}

/// What happens before a colour block.
enum class ThreadChange { None, NewThread, SameThread };

struct BlockFigures {
  std::size_t stitches = 0;
  std::size_t trims = 0;
  ThreadChange change = ThreadChange::None;

  // At 400 stitches a minute, 800 stitches take 120 s; two trims add 16 s and a thread change 30
  // s, together 166 s. The speed must not be zero, which `worksheet_html` sees to.
  double seconds(double speed) const {
    return static_cast<double>(stitches) * 60 / speed + static_cast<double>(trims) * trim_seconds +
           (change != ThreadChange::None ? change_seconds : 0);
  }
};

std::vector<BlockFigures> block_figures(const StitchedDesign& design) {
  std::vector<BlockFigures> blocks;
  for (std::size_t i = 0; i < design.blocks.size(); ++i) {
    BlockFigures& figures = blocks.emplace_back();
    for (const StitchRun& run : design.blocks[i].runs) {
      figures.stitches += run.points.size();
      figures.trims += run.trim_before ? 1 : 0;
    }
    // The first block has none before it to compare with, so its change stays `None` and costs no
    // time.
    if (i == 0) continue;
    bool same = design.blocks[i].color == design.blocks[i - 1].color;
    // Only neighbours are compared: red, blue, red makes two new threads, although the design has
    // just two colours.
    figures.change = same ? ThreadChange::SameThread : ThreadChange::NewThread;
  }
  return blocks;
}

// The page's script writes both kinds of time in the same way when the operator changes the speed.

std::string hours_text(std::uint64_t minutes) {
  return fmt::format("{} h {:02} min", minutes / 60, minutes % 60);
}

// Rounds to whole seconds first, so that 59.6 becomes "1:00" and not "60 s". 166 gives "2:46";
// from an hour on, minutes are rounded up: 3661 gives "1 h 02 min".
std::string row_time(double time) {
  auto seconds = to_count<std::uint64_t>(std::round(time));
  if (seconds < 60) return fmt::format("{} s", seconds);
  if (seconds < 3600) return fmt::format("{}:{:02}", seconds / 60, seconds % 60);
  return hours_text((seconds + 59) / 60);
}

// Rounds up to whole minutes, so 166 s become "about 3 min", and even an empty design gets one
// minute.
std::string total_time(double time) {
  auto minutes = std::max<std::uint64_t>(1, to_count<std::uint64_t>(std::ceil(time / 60)));
  return "about " + (minutes < 60 ? fmt::format("{} min", minutes) : hours_text(minutes));
}

std::string data_url(const Bytes& png) {
  return "data:image/png;base64," + base64_text(png);
}

/// What the pictures show: the design and the centre mark, which may lie beside it.
Box picture_view(const StitchedDesign& design) {
  // In design units, ten to the millimetre, so this is 3 mm.
  constexpr double margin = 30;
  return grown(box_around(design.extent().value_or(Box{}), Box{}), margin);
}

double longer_side_mm(const Box& view) {
  return std::max(view.max.x - view.min.x, view.max.y - view.min.y) / 10;
}

/// One picture for each block: what it sews, on what is there already, which is faded.
void add_stop_pictures(const StitchedDesign& design, Rgb background, std::vector<std::string>& urls) {
  constexpr std::uint32_t width = 240;
  constexpr std::size_t most_pixels = 64 << 20;  // a thousand square pictures
  Box view = picture_view(design);
  Point size = (view.max - view.min) / 10;
  // In a picture this small, thread of its real width would hardly show. A view 120 mm long gets
  // lines of 2 mm; the lower bound of 0.38 mm takes over below 22.8 mm.
  double stroke_width = std::max(0.38, longer_side_mm(view) / 60);

  const PreviewCanvas blank({view.min.x / 10, view.min.y / 10, size.x, size.y}, width);
  // Starts from a copy of the blank canvas and only reads what it shares, so several blocks can be
  // drawn at once. The picture gets no background, for it is laid over the earlier blocks later
  // on.
  auto draw_block = [&](const ColorBlock& block) {
    std::vector<PreviewLine> lines = preview_lines(std::span(&block, 1), false);
    add_pale_edges(lines, background);
    PreviewCanvas picture = blank;
    picture.draw(lines, stroke_width);
    return picture;
  };
  // Gathers the faded pictures of the blocks done so far, and lives on from one batch to the next.
  PreviewCanvas sewn = blank;
  sewn.draw_background(background);
  // A few at a time: pictures of a long, narrow design take megabytes each.
  constexpr std::size_t at_once = 16;
  // Caps the pixels of all pictures together: at 57600 pixels each, 1165 blocks get one.
  std::size_t count = std::min(design.blocks.size(), most_pixels / blank.pixel_count());
  for (std::span<const ColorBlock> rest = std::span(design.blocks).first(count); !rest.empty();) {
    std::span<const ColorBlock> blocks = rest.first(std::min(rest.size(), at_once));
    rest = rest.subspan(blocks.size());
    // Charged before the batch is drawn, so that an exhausted budget stops the work instead of
    // being noticed after it.
    spend(static_cast<double>(blocks.size() * blank.pixel_count()));
    std::vector<PreviewCanvas> pictures =
        parallel_map(blocks.size(), [&](std::size_t i) { return draw_block(blocks[i]); });
    // This part can't run in parallel, since each picture needs `sewn` as the block before left
    // it. The copy `before` is taken ahead of laying the faded block, or the block would lie on
    // its own faded image.
    for (PreviewCanvas& picture : pictures) {
      PreviewCanvas before = sewn;
      PreviewCanvas faded = picture;
      faded.fade(background);
      sewn.lay(faded);
      before.lay(picture);
      before.draw_centre_mark(longer_side_mm(view) / 12);
      // The slot now holds the finished picture, which the parallel step below encodes.
      picture = std::move(before);
    }
    for (std::string& url :
         parallel_map(blocks.size(), [&](std::size_t i) { return data_url(pictures[i].png()); })) {
      spend(static_cast<double>(url.size()) * steps_per_byte);
      // Added in block order and straight to the caller's list: when the budget runs out, what is
      // there already stays, and the index is still the block's.
      urls.push_back(std::move(url));
    }
  }
}

/// Of many hundred blocks only the first ones get theirs, and the fewer, the more work the design has taken.
std::vector<std::string> stop_pictures(const StitchedDesign& design, Rgb background) {
  constexpr double most_of_budget = 0.3;
  std::vector<std::string> urls;
  try {
    // The trial gets at most 0.3 of the budget, or what is left if that is less, so the pictures
    // can't use up what the rest of the page needs.
    Budget effort = Budget::trial(std::min(Budget::part_left(), most_of_budget));
    add_stop_pictures(design, background, urls);
  } catch (const OverBudget&) {
    // The page does without the others.
  }
  return urls;
}

std::string overview_picture(const StitchedDesign& design, Rgb background) {
  PreviewOptions options;
  options.stroke_width = 0.38;
  options.show_jumps = false;
  options.background = background;
  options.edge_pale_threads = true;
  // The same view as the one `centre_mark` is given, so that the mark lies in the right place over
  // the picture.
  options.view = picture_view(design);
  return data_url(preview_png(design, options, 900));
}

/// The centre mark lies over the picture, for a client sees that without it.
std::string centre_mark(const Box& view) {
  // Back in design units: a view 100 mm long gives arms of 40, and the path "M-40 0H40M0-40V40"
  // crosses at the origin. It is drawn twice, first in white, which keeps it visible on dark
  // thread.
  const std::string arm = fixed_text(longer_side_mm(view) * 10 / 25, 0);
  const std::string cross = fmt::format("M-{0} 0H{0}M0-{0}V{0}", arm);
  return fmt::format(
      R"(<svg viewBox="{} {} {} {}" aria-hidden="true"><path stroke="#fff" d="{}"/><path d="{}"/></svg>)",
      fixed_text(view.min.x, 1), fixed_text(view.min.y, 1), fixed_text(view.max.x - view.min.x, 1),
      fixed_text(view.max.y - view.min.y, 1), cross, cross);
}

std::string hoop_text(const StitchedDesign& design, const std::optional<HoopSize>& hoop) {
  if (!hoop) return "—";
  return fmt::format("{} × {} mm{}", short_number_text(hoop->width), short_number_text(hoop->height),
                     is_too_large(design, *hoop) ? "<br>The design is larger!" : "");
}

std::string swatch(Rgb color) {
  return fmt::format(R"(<span class="sw" style="background:{}"></span>)", hex_text(color));
}

std::string thread_list(const StitchedDesign& design, ThreadNames& threads) {
  std::string list;
  std::set<Rgb> listed;
  for (const ColorBlock& block : design.blocks) {
    // Lists a colour where it is first used and skips it afterwards, so the list follows the
    // sewing order without repeats.
    if (!listed.insert(block.color).second) continue;
    const MachineThread& thread = threads[block.color];
    list += fmt::format("    <li>{}<span>{}<span class=\"dim\">{}</span></span></li>\n", swatch(block.color),
                        name_html(thread.name), thread_details(thread));
  }
  return list;
}

std::string objects_text(const StitchedDesign& design, std::size_t block,
                         const std::vector<std::string>& labels) {
  std::string text;
  // A block without an entry yields an empty text, and below an object without a label is left
  // out.
  if (block >= design.block_objects.size()) return text;
  for (std::size_t object : design.block_objects[block]) {
    if (object >= labels.size()) continue;
    if (!text.empty()) text += ", ";
    text += "<bdi>" + escape_html(labels[object]) + "</bdi>";
  }
  return text;
}

/// What the operator does while the machine stops before a block of the same thread. Each appliqué has three
/// blocks: the line that shows its place, the stitches that hold the patch, and the satin over its edge.
std::string stop_text(const StitchedDesign& design, std::size_t block,
                      const std::set<std::size_t>& appliques) {
  std::optional<std::size_t> object = design.owner(block, 0, 0);
  if (object && appliques.contains(*object)) {
    auto is_in = [&](const std::vector<std::size_t>& objects) {
      return std::ranges::count(objects, *object) > 0;
    };
    // Counts the earlier blocks that hold this appliqué. One means that the line is sewn and the
    // patch comes next; two mean that the patch is held and can be cut. With other counts the stop
    // gets the plain text.
    switch (std::ranges::count_if(std::span(design.block_objects).first(block), is_in)) {
      case 1:
        return ": lay the patch over the line · ";
      case 2:
        return ": cut the patch off outside the stitches · ";
    }
  }
  return ", same thread · ";
}

std::string rows(const StitchedDesign& design, const WorksheetInput& input, double speed,
                 std::span<const BlockFigures> figures, ThreadNames& threads) {
  // May be shorter than the list of blocks; later rows then have an empty picture cell.
  std::vector<std::string> pictures = stop_pictures(design, input.background);
  std::string text;
  for (std::size_t i = 0; i < design.blocks.size(); ++i) {
    const BlockFigures& block = figures[i];
    Rgb color = design.blocks[i].color;
    const MachineThread& thread = threads[color];
    const std::string name = name_html(thread.name), details = thread_details(thread);
    std::string objects = objects_text(design, i, input.object_labels);
    spend(static_cast<double>(name.size() + details.size() + objects.size()) * steps_per_byte);
    // The change is written as its number: 0 for none, 1 for a new thread, 2 for the same one.
    // Reordering `ThreadChange` would alter what the page is told.
    text += fmt::format("    <tr data-stitches={} data-trims={} data-change={}><td class=\"n\">{}</td>",
                        block.stitches, block.trims, static_cast<int>(block.change), i + 1);
    text += R"(<td class="pic">)";
    if (i < pictures.size()) text += fmt::format(R"(<img alt="Step {}" src="{}">)", i + 1, pictures[i]);
    text += "</td>";
    text += fmt::format(R"(<td class="thread">{}<b>{}</b><div class="dim">{}<br> {}</div></td>)",
                        swatch(color), name, details, hex_text(color));
    text += fmt::format(R"(<td class="r">{}</td><td class="r">{}</td><td class="r t">{}</td>)",
                        block.stitches, block.trims, row_time(block.seconds(speed)));
    text += fmt::format(
        R"(<td class="objects"><div class="names">{}{}</div><div class="note" contenteditable )"
        R"(role="textbox" aria-label="Notes on step {}" data-ph="Notes…"></div></td></tr>)"
        "\n",
        block.change == ThreadChange::SameThread ? "<b>Stop</b>" + stop_text(design, i, input.appliques) : "",
        objects, i + 1);
  }
  return text;
}

/// Puts the values in place of their "{{names}}".
std::string filled_page(std::string_view page,
                        const std::map<std::string, std::string, std::less<>>& values) {
  std::string text;
  while (true) {
    // Each "{{" in the template needs its "}}", and the name between them must be a key of
    // `values`, for neither is checked. Inserted text is not searched again, so a "{{" in a
    // design's name stays as it is.
    std::size_t start = page.find("{{");
    // Without a further placeholder, `start` is `npos` and this appends the whole rest before the
    // return.
    text += page.substr(0, start);
    if (start == std::string_view::npos) return text;
    page.remove_prefix(start + 2);
    std::size_t end = page.find("}}");
    text += values.find(page.substr(0, end))->second;
    page.remove_prefix(end + 2);
  }
}

}  // namespace

std::string worksheet_html(const StitchedDesign& design, const WorksheetInput& input) {
  double speed = input.stitches_per_minute;
  // Written as a negation so that NaN, which fails every comparison, ends up at the default too.
  if (!(speed > 0 && std::isfinite(speed))) speed = default_speed;
  std::vector<BlockFigures> figures = block_figures(design);
  // Keeps a view of `input.threads`, which outlives it here.
  ThreadNames threads(design, input.threads, input.thread_chart);

  double time = 0;
  std::size_t stitches = 0, trims = 0;
  std::set<Rgb> colors;
  for (std::size_t i = 0; i < figures.size(); ++i) {
    time += figures[i].seconds(speed);
    stitches += figures[i].stitches;
    trims += figures[i].trims;
    // Counts colours, not blocks, so a colour that returns adds time and stitches but no thread.
    colors.insert(design.blocks[i].color);
  }
  auto changes = [&](ThreadChange change) {
    return std::to_string(std::count_if(figures.begin(), figures.end(),
                                        [&](const BlockFigures& block) { return block.change == change; }));
  };
  // A design without an extent falls back to an empty box instead of failing.
  Box bounds = design.extent().value_or(Box{});
  Point size = (bounds.max - bounds.min) / 10;

  return filled_page(embedded_text("output/worksheet/page.html"),
                     {{"many", design.blocks.size() > 5 ? " many" : ""},
                      {"name", escape_html(input.name.empty() ? "Design" : input.name)},
                      {"style", std::string(embedded_text("output/worksheet/style.css"))},
                      {"script", std::string(embedded_text("output/worksheet/script.js"))},
                      {"speed", fixed_text(speed, 0)},
                      {"change_seconds", fixed_text(change_seconds, 0)},
                      {"trim_seconds", fixed_text(trim_seconds, 0)},
                      {"size", fixed_text(size.x, 1) + " × " + fixed_text(size.y, 1) + " mm"},
                      {"stitches", std::to_string(stitches)},
                      {"threads", std::to_string(colors.size())},
                      {"thread_changes", changes(ThreadChange::NewThread)},
                      {"stops", changes(ThreadChange::SameThread)},
                      {"trims", std::to_string(trims)},
                      {"total", total_time(time)},
                      {"fabric", escape_html(input.fabric)},
                      {"hoop", hoop_text(design, input.hoop)},
                      {"chart", escape_html(matching_chart(input.thread_chart).name)},
                      {"overview", overview_picture(design, input.background)},
                      {"centre_mark", centre_mark(picture_view(design))},
                      {"thread_list", thread_list(design, threads)},
                      {"rows", rows(design, input, speed, figures, threads)}});
}

}  // namespace purnel
