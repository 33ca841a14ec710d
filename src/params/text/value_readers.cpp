/*
 * Reads the values that stand after the "=" of a setting. Most of the work is in two helpers:
 * parse_items splits a text at "+" and runs a small reader on the pieces, and parse_flags gathers
 * words into a set of bits. The public functions pair these with a reader for a point, a stripe or
 * a colour and add their own limits on count and range. A failure travels up as an empty optional,
 * so a caller gets a whole value or none; parse_letters is the exception and keeps what it could
 * read.
 */
#include "params/text/value_readers.h"

#include <array>
#include <cmath>

#include "base/numbers.h"
#include "base/text/unicode.h"
#include "params/text/settings_words.h"

namespace purnel {

namespace {

/// All items between "+", each read by `read`.
template <class Read>
auto parse_items(std::string_view text, std::size_t most, Read read)
    -> std::optional<std::vector<typename decltype(read(text))::value_type>> {
  // The element type is whatever the reader's optional holds, so the same code builds lists of
  // points, stripes or colours.
  std::vector<typename decltype(read(text))::value_type> items;
  for (std::string_view piece : split(text, '+')) {
    // Tested before the next piece is read: with a limit of 64, 64 items pass and a 65th piece
    // makes the whole text bad. Callers without a limit pass npos.
    if (items.size() == most) return std::nullopt;
    auto item = read(piece);
    if (!item) return std::nullopt;
    items.push_back(*item);
  }
  return items;
}

template <std::size_t count>
std::optional<std::uint8_t> parse_flags(std::string_view text,
                                        const SettingsWord<std::uint8_t> (&words)[count]) {
  // Neither word is in the tables, so the empty set has to be recognised before the lookup.
  if (text == "0" || text == "none") return 0;
  std::uint8_t flags = 0;
  for (std::string_view piece : split_at_any(text, "+/|")) {
    std::optional<std::uint8_t> flag = find_word(words, piece);
    if (!flag) return std::nullopt;
    // Bits are or-ed in, so a repeated word or a second name for the same flag changes nothing:
    // "c+center" equals "c".
    flags |= *flag;
  }
  return flags;
}

// Takes "X:Y" or all six numbers. The array starts at zero, so "3:4" becomes the point 3, 4 with
// both handles at 0:0.
std::optional<LinePoint> parse_line_point(std::string_view text) {
  constexpr double farthest = 10000;
  std::array<double, 6> numbers{};
  std::vector<std::string_view> pieces = split(text, ':');
  // This check also keeps the index below within the six numbers of the array.
  if (pieces.size() != 2 && pieces.size() != 6) return std::nullopt;
  for (std::size_t i = 0; i < pieces.size(); ++i) {
    std::optional<double> number = parse_finite(pieces[i]);
    // The limit itself is allowed: 10000 passes and 10000.5 fails.
    if (!number || std::abs(*number) > farthest) return std::nullopt;
    numbers[i] = *number;
  }
  return LinePoint{numbers[0], numbers[1], {numbers[2], numbers[3]}, {numbers[4], numbers[5]}};
}

// Unlike a line point, a motif point has no handles and no limit on its size.
std::optional<Point> parse_motif_point(std::string_view text) {
  auto halves = split_once(text, ':');
  if (!halves) return std::nullopt;
  std::optional<double> x = parse_finite(halves->first);
  std::optional<double> y = parse_finite(halves->second);
  if (!x || !y) return std::nullopt;
  return Point{*x, *y};
}

std::optional<std::pair<Rgb, double>> parse_stripe(std::string_view text) {
  auto halves = split_once(text, ':');
  if (!halves) return std::nullopt;
  std::optional<Rgb> colour = parse_hex_color(halves->first);
  std::optional<double> width = parse_positive(halves->second);
  if (!colour || !width) return std::nullopt;
  return std::pair(*colour, *width);
}

}  // namespace

// 0 is refused along with negative numbers, which is what keeps stripe widths and tile sizes above
// 0.
std::optional<double> parse_positive(std::string_view text) {
  std::optional<double> value = parse_finite(text);
  return value && *value > 0 ? value : std::nullopt;
}

std::optional<SatinUnderlayFlags> parse_satin_underlay(std::string_view text) {
  return parse_flags(text, satin_underlay_words);
}

std::optional<FillUnderlayFlags> parse_fill_underlay(std::string_view text) {
  return parse_flags(text, fill_underlay_words);
}

// The order is kept: "3+2" gives 3 and 2, not the sorted pair. "0+1" and "2+2" give nothing.
std::optional<std::pair<std::uint32_t, std::uint32_t>> parse_rails_pair(std::string_view text) {
  auto halves = split_once(text, '+');
  if (!halves) return std::nullopt;
  std::optional<std::uint32_t> a = parse_whole<std::uint32_t>(halves->first);
  std::optional<std::uint32_t> b = parse_whole<std::uint32_t>(halves->second);
  if (!a || !b || *a == 0 || *b == 0 || *a == *b) return std::nullopt;
  return std::pair(*a, *b);
}

std::optional<std::pair<double, double>> parse_tile_pair(std::string_view text) {
  auto halves = split_once(text, ':');
  if (!halves) return std::nullopt;
  std::optional<double> width = parse_positive(halves->first);
  std::optional<double> height = parse_positive(halves->second);
  if (!width || !height) return std::nullopt;
  return std::pair(*width, *height);
}

std::optional<std::vector<LinePoint>> parse_point_list(std::string_view text, std::size_t most_points) {
  return parse_items(text, most_points, parse_line_point);
}

std::optional<std::vector<LinePoint>> parse_guide(std::string_view text) {
  // parse_point_list enforces the upper bound; the lower one is checked here, since one point
  // makes no line.
  std::optional<std::vector<LinePoint>> points = parse_point_list(text, 64);
  return points && points->size() >= 2 ? points : std::nullopt;
}

// A piece that doesn't read spoils the whole motif, while one that reads as a single point is just
// dropped: "0:0+1:0/5:5" gives one line.
std::optional<std::vector<Polyline>> parse_motif(std::string_view text) {
  std::vector<Polyline> lines;
  for (std::string_view piece : split(text, '/')) {
    std::optional<Polyline> line = parse_items(piece, std::string_view::npos, parse_motif_point);
    if (!line) return std::nullopt;
    if (line->size() >= 2) lines.push_back(std::move(*line));
  }
  // With nothing but single points there is no line left, which counts as a bad text rather than
  // an empty motif.
  if (lines.empty()) return std::nullopt;
  return lines;
}

std::optional<std::vector<std::pair<Rgb, double>>> parse_sett(std::string_view text) {
  return parse_items(text, 256, parse_stripe);
}

std::optional<std::vector<Rgb>> parse_colors(std::string_view text) {
  return parse_items(text, std::string_view::npos, parse_hex_color);
}

// The last character of an item is the join and all before it the number, so "12t+5x+7j" gives 12
// with Trim and 7 with Jump. Items keep their order in the text, and a letter named twice is
// listed twice.
std::optional<std::vector<std::pair<std::uint64_t, LetterJoin>>> parse_letters(std::string_view text) {
  std::vector<std::pair<std::uint64_t, LetterJoin>> letters;
  for (std::string_view item : split(text, '+')) {
    // Needed before the cuts below: for an empty item size() - 1 wraps around, and substr would
    // throw.
    if (item.empty()) continue;
    std::optional<std::uint64_t> letter = parse_whole<std::uint64_t>(item.substr(0, item.size() - 1));
    std::optional<LetterJoin> join = find_word(letter_join_words, item.substr(item.size() - 1));
    if (letter && join) letters.emplace_back(*letter, *join);
  }
  if (letters.empty()) return std::nullopt;
  return letters;
}

}  // namespace purnel
