/*
 * Reads and writes the text that keeps a path's corner radii, and makes the rounded outline from
 * it. The text is radii, frame and path between semicolons; the path is parsed before the radii,
 * because their number is checked against its nodes. `corner_data_text` writes what
 * `parse_corner_data` takes apart, so the two have to change together.
 */
#include "document/attributes/corner_data.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "base/numbers.h"
#include "base/text/number_list.h"
#include "base/text/unicode.h"

namespace purnel {

namespace {

constexpr int frame_decimals = 9;
constexpr std::string_view blanks = " \t\n\f\r";

std::optional<CornerRadii> parse_radii(std::string_view text, const BezierPath& path) {
  std::optional<std::vector<double>> numbers = parse_number_list(text, blanks);
  std::size_t nodes = 0;
  for (const BezierSubpath& subpath : path) nodes += subpath.nodes.size();
  // One radius for each node, through all subpaths in order: subpaths of 3 and 4 nodes need 7
  // numbers. The loop below relies on this and doesn't check for the end.
  if (!numbers || numbers->size() != nodes) return std::nullopt;
  CornerRadii radii;
  auto next = numbers->begin();
  for (const BezierSubpath& subpath : path) {
    // A negative radius counts as 0.
    for (double& radius : radii.emplace_back(subpath.nodes.size())) radius = std::fmax(*next++, 0);
  }
  return radii;
}

std::optional<Transform> parse_frame(std::string_view text) {
  std::optional<std::vector<double>> numbers = parse_number_list(text, blanks);
  if (!numbers) return std::nullopt;
  // `corner_data_text` leaves the frame empty when it is the default one.
  if (numbers->empty()) return Transform{};
  if (numbers->size() != 4 || !std::ranges::all_of(*numbers, [](double n) { return std::isfinite(n); }))
    return std::nullopt;
  Transform frame{(*numbers)[0], (*numbers)[1], (*numbers)[2], (*numbers)[3], 0, 0};
  // `rounded_corner_path` has to go back through the inverse, so a frame without one is refused
  // here.
  return frame.inverse() ? std::optional(frame) : std::nullopt;
}

}  // namespace

std::optional<CornerData> parse_corner_data(std::string_view text) {
  auto radii_and_rest = split_once(text, ';');
  auto frame_and_path = radii_and_rest ? split_once(radii_and_rest->second, ';') : std::nullopt;
  if (!frame_and_path) return std::nullopt;
  BezierPath path = parse_svg_path_data(frame_and_path->second);
  std::optional<CornerRadii> radii = parse_radii(radii_and_rest->first, path);
  std::optional<Transform> frame = parse_frame(frame_and_path->first);
  if (path.empty() || !radii || !frame) return std::nullopt;
  return CornerData{std::move(path), std::move(*radii), *frame};
}

std::string corner_data_text(const CornerData& corners) {
  std::string text;
  for (const std::vector<double>& radii : corners.radii) {
    for (double radius : radii) {
      if (!text.empty()) text += ' ';
      push_number(text, radius);
    }
  }
  text += ';';
  if (const Transform& frame = corners.frame; frame != Transform{}) {
    for (double number : {frame.a, frame.b, frame.c, frame.d})
      text += fixed_text(number, frame_decimals) + ' ';
    // Takes off the blank after the last number.
    text.pop_back();
  }
  return text + ';' + bezier_path_to_svg_data(corners.path);
}

std::optional<BezierPath> rounded_corner_path(const CornerData& corners) {
  std::optional<Transform> back = corners.frame.inverse();
  if (!back) return std::nullopt;
  // The radii hold in the frame, so the path is taken there, rounded and brought back. With a
  // frame that doubles everything, a radius of 4 comes out as 2 in the element's units.
  BezierPath in_frame = transform_bezier_path(corners.path, corners.frame);
  return transform_bezier_path(round_bezier_corners(in_frame, corners.radii), *back);
}

}  // namespace purnel
