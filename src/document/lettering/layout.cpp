/*
 * Builds the SVG text for a lettering. The public entry works out font size and transform once,
 * opens the `text` tag with them, and repeats them as style declarations when the drawing has
 * rules of its own. A straight lettering then gets one `tspan` per line; an arc or a guide gives a
 * `path` and a single `textPath` that refers to it. Line splitting and the lettering's scale have
 * functions of their own, so that other code can follow the same rules when it reads or measures
 * the result.
 */
#include "document/lettering/layout.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <memory>

#include "base/encodings/xml.h"
#include "base/numbers.h"
#include "base/text/unicode.h"
#include "document/lettering/font_measures.h"
#include "document/lettering/guide.h"
#include "document/lettering/option_text.h"
#include "document/markup/svg_values.h"
#include "fonts/families.h"
#include "svg/style/text_style_text.h"

namespace purnel {

namespace {

// In mm, whatever the sign: an arc of 0.4 or -0.4 is set as straight lines, so `arc_track` isn't
// given a radius near 0.
constexpr double least_arc_radius = 0.5;
constexpr double bold_weight = 700;

/// By `LetteringAlign`.
constexpr std::array<std::string_view, 3> anchor_words = {"start", "middle", "end"};
// In the same order as `anchor_words`, since the same cast of the alignment picks from both.
constexpr std::array<TextAnchor, 3> anchors = {TextAnchor::Start, TextAnchor::Middle, TextAnchor::End};

bool is_straight(const Lettering& lettering) {
  return !lettering.path && std::abs(lettering.arc) < least_arc_radius;
}

/// With the blank before it.
std::string attribute(std::string_view name, std::string_view value) {
  return " " + std::string(name) + "=\"" + xml_escape(value) + "\"";
}

// The lettering's scale goes last, so it acts on the letters before the given transform does.
// "translate(5 5)" with an `hscale` of 150 becomes "translate(5 5) scale(1.5 1)".
// `without_lettering_scale` relies on this order.
std::string transform_list(const Lettering& lettering, const std::optional<std::string>& given) {
  std::string list = given.value_or("");
  if (auto scale = lettering_scale(lettering)) {
    if (given) list += ' ';
    list += "scale(" + short_number_text(scale->first) + " " + short_number_text(scale->second) + ")";
  }
  return list;
}

// `dx` holds one shift per character from the first on, so the gaps in `kern` are filled with
// zeros: a single shift of 0.5 at index 2 gives the values 0, 0 and 0.5.
std::string kern_attribute(const Lettering& lettering) {
  if (lettering.kern.empty()) return "";
  std::map<std::uint64_t, double> shifts;
  // Of several shifts for one index the first one stays.
  for (auto [index, shift] : lettering.kern) shifts.try_emplace(index, shift);
  // Counted in the final case, because a change of case can make the text longer. The count limits
  // the list: an index of 4000000000 in a text of five characters ends it at index 5.
  std::uint64_t characters = character_count(apply_letter_case(lettering.letter_case, lettering.text));
  std::uint64_t last = std::min(shifts.rbegin()->first, characters);
  std::string list;
  for (std::uint64_t i = 0; i <= last; ++i) {
    if (i > 0) list += ' ';
    // Looking up a missing index adds a shift of 0 to the map; `last` was fixed before, so the
    // loop isn't affected.
    push_number(list, shifts[i]);
  }
  return attribute("dx", list);
}

/// Without its ">".
std::string open_text_tag(const Lettering& lettering, std::string_view id, const std::string& transform,
                          double font_size) {
  // `xml:space` keeps runs of blanks as they were typed, and `read_lettering` looks for it before
  // it decides whether to collapse them. The options attribute carries what can't be told from the
  // other attributes.
  return "<text" + attribute("id", id) + (transform.empty() ? "" : attribute("transform", transform)) +
         attribute("xml:space", "preserve") +
         attribute("data-qm-lettering", lettering_options_text(lettering)) + " " +
         lettering_font_attributes(lettering) + attribute("font-size", short_number_text(font_size)) +
         attribute("letter-spacing", short_number_text(lettering.spacing)) + kern_attribute(lettering) +
         attribute("fill", hex_text(lettering.rgb)) +
         attribute("text-anchor", anchor_words.at(static_cast<std::size_t>(lettering.align)));
}

/// Says again what the text's attributes say: a rule such as `text { font-size: 3px }` would overrule those.
std::string text_style_attribute(const Lettering& lettering, const std::string& transform, double font_size,
                                 const StyleGuard& guard) {
  if (!guard.has_rules()) return "";
  TextStyle style;
  style.family_list = std::make_shared<const std::vector<FontFamily>>(
      parse_font_family_list(font_family_list(lettering.font, lettering.like)));
  style.font_size = font_size;
  if (lettering.bold) style.face.weight = bold_weight;
  if (lettering.italic) style.face.slant = FontSlant::Italic;
  style.letter_spacing.value = lettering.spacing;
  style.anchor = anchors.at(static_cast<std::size_t>(lettering.align));
  std::string declarations;
  declare_text_style(declarations, style, guard);
  guard.declare(declarations, "fill", hex_text(lettering.rgb));
  // Parsed from the very string that the `transform` attribute holds, the lettering's own scale
  // included, so that both say the same.
  guard.repeat_transform(declarations, parse_transform_attr(transform));
  return attribute("style", declarations);
}

/// Rules for `tspan`, `textPath` or `*` reach the lines themselves.
std::string line_style_attribute(const StyleGuard& guard) {
  // With "inherit" each line takes its values from the `text` element, where
  // `text_style_attribute` has put the right ones.
  return guard.style_attribute(
      {{"font", "inherit"}, {"letter-spacing", "inherit"}, {"text-anchor", "inherit"}, {"fill", "inherit"}});
}

std::string straight_lines(const Lettering& lettering, const std::vector<std::string>& lines,
                           double font_size, const StyleGuard& guard) {
  // Baselines are spread evenly around half a capital's height below 0. With size 8, leading 1.5
  // and three lines, the line height is 12 and the block height 24, so the baselines are at -8, 4
  // and 16, and the capitals reach from -16 to 16.
  double line_height = lettering.size * lettering.leading;
  // Needs at least one line, as the subtraction is unsigned; `split_text_lines` sees to that.
  double block_height = static_cast<double>(lines.size() - 1) * line_height;
  std::string text;
  for (std::size_t i = 0; i < lines.size(); ++i) {
    double x = measure_sample_text(lettering, lines[i], font_size);
    double y = static_cast<double>(i) * line_height + lettering.size * 0.5 - 0.5 * block_height;
    text += "<tspan" + attribute("x", short_number_text(x)) + attribute("y", short_number_text(y)) +
            line_style_attribute(guard) + ">" + xml_escape(lines[i]) + "</tspan>";
  }
  return text;
}

/// What a line of letters runs along.
struct Track {
  // Ready to go into the `path` tag, each attribute with its blank before it.
  std::string path_attributes;
  // Becomes the `startOffset` of the `textPath`; the `text-anchor` of the text then says which
  // part of the line stands there.
  double anchor_percent = 0;
};

/// At the start, in the middle or at the end of the whole track.
double aligned_percent(const Lettering& lettering) {
  // Gives 0, 50 or 100, and so depends on the order Left, Centre, Right in the enum.
  return 50 * static_cast<int>(lettering.align);
}

/// Half a circle from left to right, whose middle is (0, 0).
Track arc_track(const Lettering& lettering) {
  // The sign of the arc picks the side, and the radius itself must be positive. An arc of 20 runs
  // from (-20, 20) over the top at (0, 0) to (20, 20); one of -20 runs from (-20, -20) through the
  // bottom at (0, 0) to (20, -20).
  std::string radius = plain_number_text(std::abs(lettering.arc));
  std::string y = plain_number_text(lettering.arc);
  std::string sweep = lettering.arc > 0 ? "1" : "0";
  std::string data =
      "M -" + radius + " " + y + " A " + radius + " " + radius + " 0 0 " + sweep + " " + radius + " " + y;
  return {attribute("d", data), aligned_percent(lettering)};
}

// When only a section is used, `d` holds just that and the letters are aligned within it, while
// `data-qm-path` keeps the whole guide for `guide_before` to read back. Otherwise `d` is the whole
// guide and the offset places the anchor: 0.25 becomes 25%.
Track guide_track(const Lettering& lettering) {
  auto data = [](const BezierPath& path) {
    return bezier_path_to_svg_data(transform_bezier_path(path, guide_to_mm));
  };
  std::string whole = data(followed_guide(lettering));
  if (std::optional<BezierSubpath> section = used_guide_section(lettering))
    return {attribute("d", data({*section})) + attribute("data-qm-path", whole), aligned_percent(lettering)};
  return {attribute("d", whole), std::clamp(100 * lettering.offset, 0.0, 100.0)};
}

}  // namespace

std::string layout_lettering(const Lettering& lettering, std::string_view element_id,
                             std::string_view guide_id, const std::optional<std::string>& transform,
                             const StyleGuard& guard) {
  // `size` is the height of capitals, but SVG wants the size of the font: with a ratio of 0.8,
  // capitals of 8 mm need a font size of 10.
  double font_size = lettering.size / cap_height_ratio(lettering);
  std::string transforms = transform_list(lettering, transform);
  std::string tag = open_text_tag(lettering, element_id, transforms, font_size) +
                    text_style_attribute(lettering, transforms, font_size, guard);
  std::vector<std::string> lines = split_text_lines(lettering);
  if (is_straight(lettering))
    return tag + ">" + straight_lines(lettering, lines, font_size, guard) + "</text>";

  // A guide wins over an arc when a lettering has both.
  Track track = lettering.path ? guide_track(lettering) : arc_track(lettering);
  double x = measure_sample_text(lettering, lines.front(), font_size);
  if (x != 0) tag += attribute("x", short_number_text(x));
  // The path has to come directly before the text, since `guide_before` looks there. It doesn't
  // get the text's transform, because a `textPath` takes its path in the coordinates of the text,
  // and the transform would count twice.
  std::string guide =
      "<path" + attribute("id", guide_id) + track.path_attributes + R"( fill="none" stroke="none")" +
      guard.style_attribute({{"fill", "none"}, {"stroke", "none"}, {"marker", "none"}}, Transform{}) + "/>";
  return guide + tag + "><textPath" + attribute("href", "#" + std::string(guide_id)) +
         attribute("startOffset", short_number_text(track.anchor_percent) + "%") +
         line_style_attribute(guard) + ">" + xml_escape(lines.front()) + "</textPath></text>";
}

// Lines of nothing but blanks aren't a loss: on an arc "A\n " gives false and "A\nB" true.
// Starting at the second line is possible because there is always a first.
bool loses_lines(const Lettering& lettering) {
  std::vector<std::string> lines = split_text_lines(lettering);
  return !is_straight(lettering) && std::any_of(lines.begin() + 1, lines.end(),
                                                [](const std::string& line) { return !trim(line).empty(); });
}

// "\n", "\r" and "\r\n" each end one line. A "\n" right after a "\r" adds nothing, so "a\r\nb" has
// two lines, while "a\n\nb" has three with an empty one between.
std::vector<std::string> split_text_lines(const Lettering& lettering) {
  std::vector<std::string> lines(1);
  char before = 0;
  for (char c : apply_letter_case(lettering.letter_case, lettering.text)) {
    if (c != '\r' && c != '\n') {
      lines.back() += c;
    } else if (c == '\r' || before != '\r') {
      lines.emplace_back();
    }
    before = c;
  }
  return lines;
}

// Turns percent into factors, 150 into 1.5. One side that differs from 100 is enough to give both.
std::optional<std::pair<double, double>> lettering_scale(const Lettering& lettering) {
  if (lettering.path || (lettering.hscale == 100 && lettering.vscale == 100)) return std::nullopt;
  return std::pair(lettering.hscale / 100, lettering.vscale / 100);
}

// Multiplying by the inverse on the right takes off the factors that stand last in the transform.
// They must not be 0; `parse_lettering_attr` keeps both percentages between 20 and 400.
Transform without_lettering_scale(const Transform& transform, const Lettering& lettering) {
  auto [across, down] = lettering_scale(lettering).value_or(std::pair(1.0, 1.0));
  return transform * Transform{1 / across, 0, 0, 1 / down, 0, 0};
}

}  // namespace purnel
