// Draws satin columns as an SVG: on the left their rails, sync pairs and rungs, on the right the stitches.
//
//   columns shape "0,0 40,0 40,4 0,4"       > column.svg    one column for a shape (rings split by ;)
//   columns rails "0,0 40,0; 0,5 40,8"      > column.svg    a column between drawn rails
//   columns stroke 4 "0,0 20,0 30,10"       > column.svg    a line 4 mm wide
//
// All numbers in mm.
#include <fmt/format.h>

#include <cstdio>
#include <fstream>
#include <iostream>
#include <sstream>
#include <string>

#include "geom/ring.h"
#include "stitch/satin/along_path.h"
#include "stitch/satin/drawn_rails.h"
#include "stitch/satin/refine_columns.h"
#include "stitch/satin/ring_groups.h"
#include "stitch/satin/rungs.h"
#include "stitch/satin/satin_stitches.h"
#include "stitch/satin/single_column.h"

using namespace purnel;

namespace {

struct Picture {
  Shape shape;
  std::vector<Column> columns;
};

Shape read_lines(const std::string& text) {
  Shape lines;
  std::stringstream parts(text);
  for (std::string part; std::getline(parts, part, ';');) {
    for (char& c : part)
      if (c == ',') c = ' ';
    std::stringstream numbers(part);
    Polyline& line = lines.emplace_back();
    for (double x = 0, y = 0; numbers >> x >> y;) line.push_back({10 * x, 10 * y});
  }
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

Picture shape_columns(const Shape& rings) {
  Picture picture{rings, {}};
  for (const Shape& shape : group_rings_into_shapes(rings)) {
    std::variant<Column, ColumnRefusal> result = single_column(shape);
    if (const Column* column = std::get_if<Column>(&result))
      picture.columns.push_back(refine_columns(*column, shape, true));
    else
      std::cerr << "no single column: reason " << static_cast<int>(std::get<ColumnRefusal>(result).reason)
                << ", widest rung " << std::get<ColumnRefusal>(result).width / 10 << " mm\n";
  }
  return picture;
}

Picture rail_column(const Shape& lines) {
  std::vector<LinePath> paths;
  for (const Polyline& line : lines) paths.push_back({line, false});
  std::optional<Column> column = column_from_rails(paths, std::nullopt);
  if (!column) std::cerr << "these lines are no column\n";
  return {{}, column ? std::vector{*column} : std::vector<Column>{}};
}

}  // namespace

int main(int count, char** arguments) {
  std::vector<std::string> words(arguments + 1, arguments + count);
  if (words.size() == 2 && words[0] == "shape")
    std::cout << svg(shape_columns(read_lines(words[1])));
  else if (words.size() == 2 && words[0] == "rails")
    std::cout << svg(rail_column(read_lines(words[1])));
  else if (words.size() == 3 && words[0] == "stroke")
    std::cout << svg(
        {{}, {column_along_path(read_lines(words[2]).at(0), false, 10 * std::stod(words[1]), 0.5)}});
  else
    return std::cerr << "usage: columns shape|rails|stroke WIDTH \"x,y x,y …; x,y …\"\n", 2;
}
