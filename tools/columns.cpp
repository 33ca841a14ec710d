// Draws satin columns as an SVG: first their rails (red, blue), sync pairs (green) and rungs, then their
// stitches. Takes path data in mm.
//
//   columns shape "M0 0H40V4H0Z" > columns.svg           what a shape becomes
//   columns shape overlap "M0 0H40V4H0Z" > columns.svg   by another method: cut, axis, mitred or overlap
//   columns sheet cut < shapes.txt > sheet.svg           the stitches of many shapes, and how well they fit;
//                                                        each line holds a name, a tab and path data
//   columns rails "M0 0H40M0 5L40 8" > columns.svg       a column between drawn rails
//   columns stroke 4 "M0 0H20L30 10" > columns.svg       lines 4 mm wide
#include <fmt/format.h>

#include <algorithm>
#include <ctime>
#include <iostream>
#include <string>

#include "design/satin/satin_parts.h"
#include "geom/box.h"
#include "geom/curves/bezier_path.h"
#include "geom/polygons/shapes.h"
#include "geom/polyline.h"
#include "path_data.h"
#include "stitch/satin/column/rungs.h"
#include "stitch/satin/column/shape_probe.h"
#include "stitch/satin/rails/along_path.h"
#include "stitch/satin/rails/drawn_rails.h"
#include "stitch/satin/sewing/satin_stitches.h"

using namespace purnel;

namespace {

// Reads path data in mm, builds satin columns from it in units of 0.1 mm and writes them to
// standard output as one SVG. The shape, rails and stroke commands each fill a Picture, which svg
// draws twice: its construction in one panel, its stitches in the other. The sheet command goes
// another way: cell_svg sews each shape, has fit_of measure the result and scales the drawing to a
// cell, and sheet_svg lays the cells out in a grid. Messages and figures go to standard error,
// which keeps them out of the SVG.
struct Picture {
  Shape shape;
  std::vector<Column> columns;
  // Runs parallel to columns: ends[i] belongs to columns[i]. Rails and strokes leave it empty.
  std::vector<ColumnEnds> ends = {};  // of a shape's columns
  std::string refusal = {};           // why a part of the shape isn't satin
};

std::vector<LinePath> read_lines(std::string_view data) {
  // Scales mm to units of 0.1 mm, so H40 ends at x = 400. The margins and limits below count in
  // these units.
  BezierPath path = transform_bezier_path(parse_svg_path_data(data), {.a = 10, .d = 10});
  std::vector<LinePath> lines;
  for (FlatSubpath& line : flatten_bezier_path(path)) lines.push_back({std::move(line.points), line.closed});
  return lines;
}

std::string line_svg(std::span<const Point> line, std::string_view color, double width) {
  return fmt::format("<path d='{}' stroke='{}' stroke-width='{}'/>\n", path_data(line), color, width);
}

std::string shape_svg(const Shape& shape, std::string_view color) {
  std::string data;
  // All rings share one path, so that under SVG's default nonzero rule a ring running the other
  // way cuts a hole instead of being painted over.
  for (const Ring& ring : shape) data += path_data(ring, true);
  return fmt::format("<path d='{}' fill='{}'/>\n", data, color);
}

// SVG paints later lines over earlier ones, so the rungs come first, then the sync pairs, and the
// rails last, on top. Without a ColumnParam the sync pairs are left out.
std::string construction_svg(const Column& column) {
  std::string out;
  for (const Rung& rung : sample_rungs(column, 5)) out += line_svg(Polyline{rung.a, rung.b}, "#aaa", 0.5);
  if (std::optional<ColumnParam> param = column_param(column)) {
    RungReader reader(*param);
    // Skips the first and the last anchor. Written as i + 1 < size, the test also holds for an
    // empty list, where size - 1 would wrap around.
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
  // Wide drawings get their panels one below the other, the rest side by side. For M0 0H40V4H0Z
  // the box is 400 by 40; with 10 units of margin on each side that makes 420 by 60, so the view
  // is 420 by 120 and the second panel starts 60 lower.
  bool is_wide = width > height;

  // The image is 1600 pixels wide, or less where a tall drawing would otherwise be higher than
  // 1600: width 60 and height 420 give 1600 * 120 / 420, about 457 pixels.
  std::string out = fmt::format(
      "<svg xmlns='http://www.w3.org/2000/svg' viewBox='{} {} {} {}' width='{}'>\n"
      "<rect x='-99999' y='-99999' width='299999' height='299999' fill='#fff'/>\n",
      box.min.x - 10, box.min.y - 10, is_wide ? width : 2 * width, is_wide ? 2 * height : height,
      is_wide ? 1600 : 1600 * std::min(1.0, 2 * width / height));
  for (int panel = 0; panel < 2; ++panel) {
    out += fmt::format("<g fill='none' stroke-linejoin='round' transform='translate({} {})'>\n",
                       panel == 1 && !is_wide ? width : 0, panel == 1 && is_wide ? height : 0);
    out += shape_svg(picture.shape, "#fd8");
    for (const Column& column : picture.columns)
      out += panel == 0 ? construction_svg(column) : stitches_svg(column);
    out += "</g>\n";
  }
  return out + "</svg>\n";
}

Picture picture_of_shapes(const std::vector<LinePath>& lines, std::string_view method) {
  DesignObject object;
  // The word axis sets none of these three flags and so gets what satin_parts does without them.
  object.params.overlap = method == "overlap";
  object.params.mitred = method == "mitred";
  object.params.cut = method == "cut";
  object.outline.fill_rule = FillRule::NonZero;
  for (const LinePath& line : lines) object.outline.rings.push_back(line.points);
  // This normalized copy is for drawing and measuring; satin_parts gets the rings as they were
  // read.
  Picture picture{normalize_shape(object.outline.rings, FillRule::NonZero), {}};
  for (SatinPart& part : satin_parts(object)) {
    if (const SatinFill* fill = std::get_if<SatinFill>(&part)) {
      // One shape can give both columns and refused parts. Of several notes the last one stays.
      picture.refusal = fill->note;
      continue;
    }
    picture.columns.push_back(std::get<SatinColumn>(part).column);
    picture.ends.push_back(std::get<SatinColumn>(part).ends);
  }
  return picture;
}

Picture picture_of_rails(const std::vector<LinePath>& lines) {
  std::optional<Column> column = column_from_rails(lines, std::nullopt);
  if (!column) std::cerr << "these lines are no column\n";
  return {{}, column ? std::vector{*column} : std::vector<Column>{}};
}

// Makes one column for each subpath. The width is in units of 0.1 mm, already converted by main.
Picture picture_of_strokes(const std::vector<LinePath>& lines, double width) {
  Picture picture;
  for (const LinePath& line : lines)
    picture.columns.push_back(column_along_path(line.points, line.closed, width, 0.5));
  return picture;
}

/// How well top stitches suit their shape, with a thread 0.4 mm thick.
struct Fit {
  double covered = 0;  // in percent
  double outside = 0;  // how far the middle of the thread gets
};

// Walks the thread for points outside the shape, then counts the grid points inside the shape that
// thread reaches. All lines are in the index before the count starts, so a spot is covered
// whichever column reaches it.
Fit fit_of(const Shape& rings, const std::vector<Polyline>& stitches) {
  ShapeProbe shape(rings);
  SegmentIndex thread;
  Fit fit;
  for (const Polyline& line : stitches) {
    thread.add_line(line);
    for (Point point : subdivide_polyline(line, 1))
      if (!shape.contains(point)) fit.outside = std::max(fit.outside, shape.distance_to_edge(point));
  }
  Box box = box_around(rings);
  // At most 300 steps along either side, however large the shape, and never finer than 0.1 mm. A
  // box of 400 by 40 has a diagonal of 402, so the step is 1.34 and the grid 299 by 30 points,
  // each in the middle of its square.
  double inside = 0, covered = 0, step = std::max(1.0, distance(box.min, box.max) / 300);
  for (double y = box.min.y + step / 2; y < box.max.y; y += step) {
    for (double x = box.min.x + step / 2; x < box.max.x; x += step) {
      if (!shape.contains({x, y})) continue;
      ++inside;
      // Thread 0.4 mm thick reaches 2 units to either side of its middle. The comparison adds 1 or
      // 0.
      covered += thread.distance_to({x, y}) <= 2;
    }
  }
  fit.covered = 100 * covered / inside;
  return fit;
}

/// One shape of a sheet, each column in a colour of its own. Its figures go to standard error.
std::string cell_svg(std::string_view name, std::string_view data, std::string_view method) {
  // Processor time for reading the path and finding the columns; sewing and measuring come after
  // it.
  std::clock_t start = std::clock();
  Picture picture = picture_of_shapes(read_lines(data), method);
  double time_ms = 1000.0 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;

  constexpr std::string_view colors[] = {"#000", "#d11", "#14d", "#080", "#a0a", "#089"};
  std::string out = shape_svg(picture.shape, picture.refusal.empty() ? "#fe9" : "#f99");
  Box box = box_around(picture.shape);
  // The 130 keeps small shapes small: one 50 units across fills 50 * 0.94 / 130, about 0.36 of its
  // cell, not all of it.
  double size = std::max({box.max.x - box.min.x, box.max.y - box.min.y, 130.0});
  std::vector<Polyline> stitches;
  for (std::size_t i = 0; i < picture.columns.size(); ++i) {
    stitches.push_back(satin_column(picture.columns[i], {}, picture.ends[i]));
    out += line_svg(stitches.back(), colors[i % std::size(colors)], 0.7);
  }
  Fit fit = fit_of(picture.shape, stitches);
  fmt::print(stderr, "{}\t{} columns\t{:.2f} % covered\t{:.2f} mm outside\t{:.1f} ° slant\t{:.1f} ms\t{}\n",
             name, picture.columns.size(), fit.covered, fit.outside / 10, mean_rung_slant(picture.columns),
             time_ms, picture.refusal);
  // The translation applies first and moves the box to the origin. A cell is 1 wide, so 0.94
  // leaves a gap of 0.06, half of which the view box of the sheet puts in front.
  return fmt::format("<g transform='scale({}) translate({} {})'>\n{}</g>\n", 0.94 / size, -box.min.x,
                     -box.min.y, out);
}

std::string sheet_svg(std::istream& list, std::string_view method) {
  std::vector<std::string> cells;
  // The name ends at the tab, not at the line's end, so every line needs its tab.
  for (std::string name, data; std::getline(list, name, '\t') && std::getline(list, data);)
    cells.push_back(cell_svg(name, data, method));
  // The smallest square grid that holds all cells: 5 cells give 3 across and (5 + 2) / 3 = 2 rows.
  std::size_t across = 1;
  while (across * across < cells.size()) ++across;
  std::string out = fmt::format(
      "<svg xmlns='http://www.w3.org/2000/svg' viewBox='-0.03 -0.03 {} {}' width='2000' fill='none' "
      "stroke-linejoin='round'>\n<rect x='-1' y='-1' width='999' height='999' fill='#fff'/>\n",
      across, (cells.size() + across - 1) / across);
  for (std::size_t i = 0; i < cells.size(); ++i)
    out += fmt::format("<g transform='translate({} {})'>{}</g>\n", i % across, i / across, cells[i]);
  return out + "</svg>\n";
}

}  // namespace

int main(int count, char** arguments) {
  std::vector<std::string> words(arguments + 1, arguments + count);
  if (words.size() == 2 && words[0] == "shape") words.insert(words.begin() + 1, "cut");
  bool has_method = words.size() >= 2 && (words[1] == "cut" || words[1] == "axis" || words[1] == "mitred" ||
                                          words[1] == "overlap");
  if (words.size() == 3 && words[0] == "shape" && has_method) {
    Picture picture = picture_of_shapes(read_lines(words[2]), words[1]);
    // The SVG is still written, with whatever columns the other parts gave.
    if (!picture.refusal.empty()) std::cerr << "no satin: it " << picture.refusal << '\n';
    std::cout << svg(picture);
  } else if (words.size() == 2 && words[0] == "sheet" && has_method) {
    std::cout << sheet_svg(std::cin, words[1]);
  } else if (words.size() == 2 && words[0] == "rails") {
    std::cout << svg(picture_of_rails(read_lines(words[1])));
  } else if (words.size() == 3 && words[0] == "stroke") {
    std::cout << svg(picture_of_strokes(read_lines(words[2]), 10 * std::stod(words[1])));
  } else {
    std::cerr << "usage: columns shape [METHOD]|rails|stroke WIDTH PATH-DATA, or columns sheet METHOD\n";
    return 2;
  }
}
