#include "document/editing/element_corners.h"

#include <algorithm>
#include <cmath>

#include "document/markup/elements.h"
#include "document/markup/svg_values.h"
#include "geom/transform_measures.h"

namespace purnel {

namespace {

/// What the element's frame does to circles, but for their size.
Transform rounding_frame(const Transform& to_design) {
  if (similarity_scale(to_design)) return {};
  double scale = mean_scale(to_design);
  return {to_design.a / scale, to_design.b / scale, to_design.c / scale, to_design.d / scale, 0, 0};
}

/// How long a radius of 1 is in the design; none when the corners aren't circular there.
std::optional<double> radius_unit(const CornerData& corners, const Transform& to_design) {
  std::optional<Transform> to_element = corners.frame.inverse();
  return to_element ? similarity_scale(to_design * *to_element) : std::nullopt;
}

void scale_radii(CornerData& corners, double factor) {
  for (std::vector<double>& radii : corners.radii) {
    for (double& radius : radii) radius *= factor;
  }
}

std::optional<CornerData> as_read_back(const CornerData& corners) {
  return parse_corner_data(corner_data_text(corners));
}

bool has_same_nodes(const BezierSubpath& a, const BezierSubpath& b) {
  return a.nodes.size() == b.nodes.size() && a.closed == b.closed;
}

}  // namespace

std::optional<CornerData> corners_for_element(const CornerData& corners, const Transform& to_design) {
  std::optional<Transform> to_element = to_design.inverse();
  if (!to_element) return std::nullopt;
  std::optional<CornerData> kept = as_read_back(
      {transform_bezier_path(corners.path, *to_element), corners.radii, rounding_frame(to_design)});
  if (!kept || !std::ranges::equal(kept->path, corners.path, has_same_nodes)) return std::nullopt;
  std::optional<double> unit = radius_unit(*kept, to_design);
  if (!unit) return std::nullopt;
  scale_radii(*kept, 1 / *unit);
  return as_read_back(*kept);
}

std::optional<CornerData> corners_in_design(const XmlNode& element, const Transform& to_design) {
  if (element.name != "path") return std::nullopt;
  std::optional<CornerData> kept = parse_corner_data(value_of(element, corners_attribute));
  std::optional<BezierPath> rounded = kept ? rounded_corner_path(*kept) : std::nullopt;
  if (!rounded || bezier_path_to_svg_data(*rounded) != value_of(element, "d")) return std::nullopt;
  std::optional<double> unit = radius_unit(*kept, to_design);
  if (!unit) return std::nullopt;
  scale_radii(*kept, *unit);
  return CornerData{transform_bezier_path(kept->path, to_design), std::move(kept->radii), {}};
}

CornerData transformed_corners(CornerData corners, const Transform& transform) {
  corners.path = transform_bezier_path(corners.path, transform);
  scale_radii(corners, mean_scale(transform));
  return corners;
}

}  // namespace purnel
