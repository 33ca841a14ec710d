/*
 * Reads thread charts and gives their threads distinct colours. parse_chart_lines runs
 * parse_chart_line on the lines and keeps those that read; parse_palette_text then passes the
 * colours in chart order through free_colour. The ChartLine results are views into the chart's
 * text, which must outlive them, while the palette holds copies.
 */
#include "params/threads/chart_text.h"

#include <algorithm>
#include <set>

#include "base/numbers.h"
#include "base/text/unicode.h"

namespace purnel {

namespace {

/// The nearest free colour that differs in one channel; the colour itself when there is none.
Rgb free_colour(Rgb colour, const std::set<Rgb>& given) {
  auto is_free = [&](Rgb candidate) { return !is_round_colour(candidate) && !given.contains(candidate); };
  if (is_free(colour)) return colour;
  // Tries the smallest change first, blue before green before red and up before down. White can't
  // go up, so the first white thread becomes 255, 255, 254 and a second one 255, 254, 255.
  for (int step = 1; step <= 8; ++step) {
    for (std::uint8_t Rgb::*channel : {&Rgb::b, &Rgb::g, &Rgb::r}) {
      // The sums are ints, so 255 + 1 is 256 and gets skipped instead of wrapping to 0.
      for (int value : {colour.*channel + step, colour.*channel - step}) {
        if (value < 0 || value > 255) continue;
        Rgb candidate = colour;
        candidate.*channel = static_cast<std::uint8_t>(value);
        if (is_free(candidate)) return candidate;
      }
    }
  }
  return colour;
}

}  // namespace

std::optional<ChartLine> parse_chart_line(std::string_view line) {
  std::vector<std::string_view> cells = split(line, '\t');
  // Cells after the third are ignored.
  if (cells.size() < 3) return std::nullopt;
  std::optional<std::uint32_t> number = parse_hex(trim(cells[2]));
  if (!number) return std::nullopt;
  return ChartLine{cells[0], cells[1], rgb_from_number(*number)};
}

std::vector<ChartLine> parse_chart_lines(std::string_view text) {
  std::vector<ChartLine> lines;
  for (std::string_view line : split(text, '\n')) {
    if (line.starts_with('#')) continue;
    if (std::optional<ChartLine> read = parse_chart_line(line)) lines.push_back(*read);
  }
  return lines;
}

std::vector<ThreadColour> parse_palette_text(std::string_view text) {
  std::vector<ThreadColour> threads;
  std::set<Rgb> given;
  for (const ChartLine& line : parse_chart_lines(text)) {
    // Earlier lines have first claim on a colour, so reordering a chart can change which thread is
    // moved.
    Rgb colour = free_colour(line.colour, given);
    given.insert(colour);
    // The Lab colour comes from the moved colour, so that both describe the same one.
    threads.push_back({std::string(line.code), std::string(line.name), colour, srgb_to_lab(colour)});
  }
  return threads;
}

bool is_round_colour(Rgb colour) {
  // Must stay in ascending order for the binary search.
  constexpr std::uint8_t round[] = {0, 51, 64, 102, 128, 153, 160, 192, 204, 255};
  auto is_round = [&](std::uint8_t channel) { return std::ranges::binary_search(round, channel); };
  return is_round(colour.r) && is_round(colour.g) && is_round(colour.b);
}

}  // namespace purnel
