#include "svg/building/shape_paths.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"
#include "svg/style/css_selector.h"

namespace purnel {

namespace {

using Kind = PathCommand::Kind;
using Commands = std::vector<PathCommand>;

// How far a cubic's controls reach along a quarter of a circle of radius 1.
constexpr double quarter_reach = 0.5522847498307936;

void move(Commands& commands, Point to) {
  commands.push_back({Kind::Move, to, {}, {}});
}
/// The sides of a rectangle that is all corners have no length and are left out.
void line(Commands& commands, Point to) {
  if (to != commands.back().to) commands.push_back({Kind::Line, to, {}, {}});
}
void close(Commands& commands) {
  commands.push_back({Kind::Close, {}, {}, {}});
}

/// A quarter of an ellipse; `corner` is where the lines along both its ends meet.
void quarter(Commands& commands, Point corner, Point to) {
  Point from = commands.back().to;
  commands.push_back(
      {Kind::Cubic, to, from + (corner - from) * quarter_reach, to + (corner - to) * quarter_reach});
}

Commands ellipse(Point centre, double rx, double ry) {
  if (!(rx > 0 && ry > 0)) return {};
  Commands commands;
  auto at = [&](double x, double y) { return Point{centre.x + x * rx, centre.y + y * ry}; };
  move(commands, at(1, 0));
  quarter(commands, at(1, 1), at(0, 1));
  quarter(commands, at(-1, 1), at(-1, 0));
  quarter(commands, at(-1, -1), at(0, -1));
  quarter(commands, at(1, -1), at(1, 0));
  close(commands);
  return commands;
}

Commands rectangle(Point corner, Size size, double rx, double ry) {
  if (!(size.width > 0 && size.height > 0)) return {};
  Commands commands;
  double left = corner.x;
  double top = corner.y;
  double right = left + size.width;
  double bottom = top + size.height;
  rx = std::min(rx, size.width / 2);
  ry = std::min(ry, size.height / 2);
  if (!(rx > 0 && ry > 0)) {
    move(commands, {left, top});
    line(commands, {right, top});
    line(commands, {right, bottom});
    line(commands, {left, bottom});
    close(commands);
    return commands;
  }
  move(commands, {left + rx, top});
  line(commands, {right - rx, top});
  quarter(commands, {right, top}, {right, top + ry});
  line(commands, {right, bottom - ry});
  quarter(commands, {right, bottom}, {right - rx, bottom});
  line(commands, {left + rx, bottom});
  quarter(commands, {left, bottom}, {left, bottom - ry});
  line(commands, {left, top + ry});
  quarter(commands, {left, top}, {left + rx, top});
  close(commands);
  return commands;
}

/// The points up to the first thing that is no number; an odd last number is left out.
Commands polyline(const XmlNode& node, bool closed) {
  const XmlAttribute* points = plain_attribute(node, "points");
  if (points == nullptr) return {};
  Commands commands;
  std::string_view text = points->value;
  auto next = [&] {
    text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n\f,"), text.size()));
    return take_number(text);
  };
  while (true) {
    std::optional<double> x = next();
    std::optional<double> y = next();
    if (!x || !y || !std::isfinite(*x) || !std::isfinite(*y)) break;
    commands.push_back({commands.empty() ? Kind::Move : Kind::Line, {*x, *y}, {}, {}});
  }
  if (closed && commands.size() > 1) close(commands);
  return commands;
}

}  // namespace

std::vector<PathCommand> shape_commands(const XmlNode& node, const Style& style, const LengthFrame& frame) {
  auto length = [&](std::string_view name) {
    std::optional<SvgLength> found = length_attribute(node, name);
    for (const auto& [property, styled] : style.geometry) {
      if (property == property_named(name)) found = styled;
    }
    return found;
  };
  auto x = [&](std::string_view name) { return frame.x(length(name).value_or(SvgLength{})); };
  auto y = [&](std::string_view name) { return frame.y(length(name).value_or(SvgLength{})); };

  if (node.name == "path") {
    const XmlAttribute* data = plain_attribute(node, "d");
    return data == nullptr ? Commands{} : parse_path_commands(data->value);
  }
  if (node.name == "polyline" || node.name == "polygon") return polyline(node, node.name == "polygon");
  if (node.name == "line") {
    return {{Kind::Move, {x("x1"), y("y1")}, {}, {}}, {Kind::Line, {x("x2"), y("y2")}, {}, {}}};
  }
  if (node.name == "circle") {
    double radius = frame.other(length("r").value_or(SvgLength{}));
    return ellipse({x("cx"), y("cy")}, radius, radius);
  }
  // A radius that is missing or can't be is like the other one.
  std::optional<SvgLength> rx = length("rx");
  std::optional<SvgLength> ry = length("ry");
  if (rx && rx->value < 0) rx.reset();
  if (ry && ry->value < 0) ry.reset();
  double across = rx ? frame.x(*rx) : ry ? frame.y(*ry) : 0;
  double down = ry ? frame.y(*ry) : across;
  if (node.name == "ellipse") return ellipse({x("cx"), y("cy")}, across, down);
  if (node.name == "rect" || node.name == "image")
    return rectangle({x("x"), y("y")}, {x("width"), y("height")}, across, down);
  return {};
}

}  // namespace purnel
