#include "svg/building/markers.h"

#include <cmath>

#include "base/text/unicode.h"
#include "svg/building/element_rules.h"
#include "svg/style/css_selector.h"
#include "svg/style/transform_list.h"

namespace purnel {

namespace {

/// A corner of a path, with the directions in which it is reached and left: zero where it isn't.
struct Vertex {
  Point point;
  Point in;
  Point out;
};

/// To the first of the points that lies somewhere else.
Point direction_towards(Point from, std::initializer_list<Point> points) {
  for (Point point : points) {
    if (point != from) return unit(point - from);
  }
  return {};
}

std::vector<Vertex> vertices_of(std::span<const PathCommand> commands) {
  using Kind = PathCommand::Kind;
  std::vector<Vertex> vertices;
  std::size_t start = 0;
  for (const PathCommand& command : commands) {
    if (command.kind == Kind::Move || vertices.empty()) {
      start = vertices.size();
      vertices.push_back({command.to, {}, {}});
      continue;
    }
    Point from = vertices.back().point;
    Point to = command.kind == Kind::Close ? vertices[start].point : command.to;
    bool is_curve = command.kind == Kind::Quadratic || command.kind == Kind::Cubic;
    Point first = is_curve ? command.c1 : to;
    Point second = command.kind == Kind::Cubic ? command.c2 : first;
    Vertex end{to, -direction_towards(to, {second, first, from}), {}};
    vertices.back().out = direction_towards(from, {first, second, to});
    if (end.in == Point{}) end.in = vertices.back().in;
    if (command.kind == Kind::Close) end.out = vertices[start].out;
    vertices.push_back(end);
  }
  return vertices;
}

Point halfway_round(const Vertex& vertex) {
  Point both = vertex.in + vertex.out;
  if (length(both) > 1e-9) return unit(both);
  return vertex.in == Point{} ? Point{1, 0} : Point{-vertex.in.y, vertex.in.x};
}

Transform turn_of(const XmlNode& marker, const MarkerPlace& place) {
  const XmlAttribute* attribute = plain_attribute(marker, "orient");
  std::string_view orient = attribute == nullptr ? "" : trim(attribute->value);
  if (orient != "auto" && orient != "auto-start-reverse") {
    std::string turn = "rotate(" + std::string(orient) + ")";
    return parse_transform_list(turn).value_or(parse_css_transform(turn).value_or(Transform{}));
  }
  Point along = orient != "auto" && place.is_start ? -place.direction : place.direction;
  return {along.x, along.y, -along.y, along.x, 0, 0};
}

}  // namespace

std::vector<MarkerPlace> marker_places(std::span<const PathCommand> commands, const Style& style) {
  std::vector<MarkerPlace> places;
  if (style.markers == Markers{}) return places;
  std::vector<Vertex> vertices = vertices_of(commands);
  for (std::size_t i = 0; i < vertices.size(); ++i) {
    bool is_start = i == 0, is_end = i + 1 == vertices.size();
    std::uint32_t marker = is_start ? style.markers.start : is_end ? style.markers.end : style.markers.middle;
    if (marker != XmlNode::none)
      places.push_back({marker, vertices[i].point, halfway_round(vertices[i]), is_start});
  }
  return places;
}

std::optional<Viewport> marker_viewport(const XmlNode& marker, const MarkerPlace& place, double stroke_width,
                                        const LengthFrame& frame) {
  auto length_or = [&](std::string_view name, double pixels) {
    return length_attribute(marker, name).value_or(SvgLength{pixels, SvgLength::Unit::Pixels});
  };
  std::optional<Viewport> viewport =
      fit_view_box(marker, {frame.x(length_or("markerWidth", 3)), frame.y(length_or("markerHeight", 3))});
  const XmlAttribute* units = plain_attribute(marker, "markerUnits");
  double scale = units != nullptr && units->value == "userSpaceOnUse" ? 1 : stroke_width;
  if (!viewport || !(scale > 0)) return std::nullopt;

  Point anchor = viewport->transform(Point{frame.x(length_or("refX", 0)), frame.y(length_or("refY", 0))});
  viewport->transform = shift(place.point.x, place.point.y) * turn_of(marker, place) *
                        Transform{scale, 0, 0, scale, 0, 0} * shift(-anchor.x, -anchor.y) *
                        viewport->transform;
  return viewport;
}

}  // namespace purnel
