// Draws satin columns as an SVG: first their rails (red, blue), sync pairs (green) and rungs, then their
// stitches. Takes path data in mm.
//
//   columns shape "M0 0H40V4H0Z" > columns.svg           what a shape becomes
//   columns rails "M0 0H40M0 5L40 8" > columns.svg       a column between drawn rails
//   columns stroke 4 "M0 0H20L30 10" > columns.svg       lines 4 mm wide
#include <fmt/format.h>

#include <iostream>
#include <string>

#include "design/satin/shape_columns.h"
#include "geom/bezier_path.h"
#include "geom/box.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/rails/along_path.h"
#include "stitch/satin/rails/drawn_rails.h"
#include "stitch/satin/rails/ring_groups.h"
#include "stitch/satin/sewing/satin_stitches.h"

using namespace purnel;

namespace {

struct Picture {
  Shape shape;
  std::vector<Column> columns;
};

std::vector<LinePath> read_lines(std::string_view data) {
  BezierPath path = transform_bezier_path(parse_svg_path_data(data), {.a = 10, .d = 10});
  std::vector<LinePath> lines;
  for (FlatSubpath& line : flatten_bezier_path(path)) lines.push_back({std::move(line.points), line.closed});
  return lines;
}

std::string path_data(std::span<const Point> line, bool closed = false) {
  std::string data;
  for (Point point : line) data += fmt::format("{}{:.2f} {:.2f}", data.empty() ? "M" : "L", point.x, point.y);
  return data + (closed ? "Z" : "");
}

std::string line_svg(std::span<const Point> line, std::string_view color, double width) {
  return fmt::format("<path d='{}' stroke='{}' stroke-width='{}'/>\n", path_data(line), color, width);
}

std::string construction_svg(const Column& column) {
  std::string out;
  for (const Rung& rung : sample_rungs(column, 5)) out += line_svg(Polyline{rung.a, rung.b}, "#aaa", 0.5);
  if (std::optional<ColumnParam> param = column_param(column)) {
    RungReader reader(*param);
    for (std::size_t i = 1; i + 1 < param->anchors.size(); ++i) {
      Rung rung = reader.between(param->anchors[i]);
      out += line_svg(Polyline{rung.a, rung.b}, "#2a2", 0.8);
    }
  }
  return out + line_svg(column.rail_a, "#d22", 1.2) + line_svg(column.rail_b, "#22d", 1.2);
}

std::string stitches_svg(const Column& column) {
  SatinSettings settings;
  settings.underlay = satin_underlay::center;
  settings.split_past = 70;
  Polyline stitches = satin_column(column, settings, {});
  std::string out = line_svg(stitches, "#000", 0.7);
  for (Point point : stitches)
    out += fmt::format("<circle cx='{:.2f}' cy='{:.2f}' r='0.7'/>\n", point.x, point.y);
  return out;
}

std::string svg(const Picture& picture) {
  Polyline all;
  for (const Ring& ring : picture.shape) all.insert(all.end(), ring.begin(), ring.end());
  for (const Column& column : picture.columns)
    for (const Polyline& rail : {column.rail_a, column.rail_b})
      all.insert(all.end(), rail.begin(), rail.end());
  Box box = box_around(all);
  double width = box.max.x - box.min.x + 20, height = box.max.y - box.min.y + 20;
  bool is_wide = width > height;
  std::string shape;
  for (const Ring& ring : picture.shape) shape += path_data(ring, true);

  std::string out = fmt::format(
      "<svg xmlns='http://www.w3.org/2000/svg' viewBox='{} {} {} {}' width='{}'>\n"
      "<rect x='-99999' y='-99999' width='299999' height='299999' fill='#fff'/>\n",
      box.min.x - 10, box.min.y - 10, is_wide ? width : 2 * width, is_wide ? 2 * height : height,
      is_wide ? 1600 : 1600 * std::min(1.0, 2 * width / height));
  for (int panel = 0; panel < 2; ++panel) {
    out += fmt::format("<g fill='none' stroke-linejoin='round' transform='translate({} {})'>\n",
                       panel == 1 && !is_wide ? width : 0, panel == 1 && is_wide ? height : 0);
    out += fmt::format("<path d='{}' fill='#fd8' fill-rule='evenodd'/>\n", shape);
    for (const Column& column : picture.columns)
      out += panel == 0 ? construction_svg(column) : stitches_svg(column);
    out += "</g>\n";
  }
  return out + "</svg>\n";
}

Picture picture_of_shapes(const std::vector<LinePath>& lines) {
  Picture picture;
  for (const LinePath& line : lines) picture.shape.push_back(line.points);
  for (const Shape& shape : group_rings_into_shapes(picture.shape)) {
    std::variant<std::vector<Column>, std::string> result = shape_columns(shape);
    if (const std::string* reason = std::get_if<std::string>(&result)) {
      std::cerr << "no satin: it " << *reason << '\n';
      continue;
    }
    for (Column& column : std::get<std::vector<Column>>(result)) picture.columns.push_back(std::move(column));
  }
  return picture;
}

Picture picture_of_rails(const std::vector<LinePath>& lines) {
  std::optional<Column> column = column_from_rails(lines, std::nullopt);
  if (!column) std::cerr << "these lines are no column\n";
  return {{}, column ? std::vector{*column} : std::vector<Column>{}};
}

Picture picture_of_strokes(const std::vector<LinePath>& lines, double width) {
  Picture picture;
  for (const LinePath& line : lines)
    picture.columns.push_back(column_along_path(line.points, line.closed, width, 0.5));
  return picture;
}

}  // namespace

int main(int count, char** arguments) {
  std::vector<std::string> words(arguments + 1, arguments + count);
  if (words.size() == 2 && words[0] == "shape")
    std::cout << svg(picture_of_shapes(read_lines(words[1])));
  else if (words.size() == 2 && words[0] == "rails")
    std::cout << svg(picture_of_rails(read_lines(words[1])));
  else if (words.size() == 3 && words[0] == "stroke")
    std::cout << svg(picture_of_strokes(read_lines(words[2]), 10 * std::stod(words[1])));
  else
    return std::cerr << "usage: columns shape|rails|stroke WIDTH PATH-DATA\n", 2;
}
