/*
 * Draws a design as SVG text or as a PNG, both from the same frame and the same list of lines.
 * `preview_frame` picks the part of the plane to show and `preview_lines` flattens the blocks into
 * runs and jumps; `preview_svg` then writes them out, while `preview_png` passes them to a
 * `PreviewCanvas`. Points are in 0.1 mm and the drawing is in mm, hence the divisions by 10.
 */
#include "output/preview.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/numbers.h"
#include "geom/box.h"
#include "output/preview_canvas.h"
#include "params/threads/colour_difference.h"

namespace purnel {

namespace {

constexpr double margin = 30;  // 3 mm around the design and around the hoop

/// As many decimals as the drawing's text has, so that the picture in pixels shows exactly the same.
double as_printed(double value, int decimals) {
  // With one decimal, 12.34 is printed as 12.3 and read back as 12.3.
  return parse_number(fixed_text(value, decimals)).value_or(0);
}

PreviewFrame preview_frame(const StitchedDesign& design, const PreviewOptions& options) {
  Box box = grown(design.extent().value_or(Box{}), margin);
  if (options.hoop) {
    // Half the hoop in 0.1 mm is its width in mm times 5. A hoop 100 mm wide reaches 500 to each
    // side, 530 with the margin, so the frame is at least 106 mm wide.
    Point corner{options.hoop->width * 5 + margin, options.hoop->height * 5 + margin};
    box = box_around(box, Box{-corner, corner});
  }
  // A view replaces the box whole, without a margin. One whose left side lies beyond its right is
  // ignored.
  if (options.view && options.view->min.x <= options.view->max.x) box = *options.view;
  return {as_printed(box.min.x / 10, 1), as_printed(box.min.y / 10, 1),
          as_printed((box.max.x - box.min.x) / 10, 1), as_printed((box.max.y - box.min.y) / 10, 1)};
}

}  // namespace

std::vector<PreviewLine> preview_lines(std::span<const ColorBlock> blocks, bool show_jumps) {
  std::vector<PreviewLine> lines;
  std::optional<Point> needle;  // where the run before ended
  for (const ColorBlock& block : blocks) {
    for (const StitchRun& run : block.runs) {
      Polyline points = run.points;
      std::erase_if(points, [](Point point) { return !is_finite(point); });
      if (show_jumps && needle && !points.empty())
        lines.push_back({{*needle, points.front()}, jump_color, true, {}});
      // A run left without finite points clears the needle, so no jump leads to it or from it:
      // with an empty run between two others, no jump is drawn at all. This has to come before the
      // points are moved away.
      needle = points.empty() ? std::nullopt : std::optional(points.back());
      // Empty runs are listed too, so the lines that aren't jumps match the runs one to one.
      lines.push_back({std::move(points), block.color, false, {}});
    }
  }
  return lines;
}

void add_pale_edges(std::span<PreviewLine> lines, Rgb background) {
  constexpr double hardly_seen = 15;
  constexpr Rgb pencil{0x9a, 0x98, 0x8f};
  Lab paper = srgb_to_lab(background);
  for (PreviewLine& line : lines) {
    // The distance is measured as CIEDE2000, by how different the colours look. Jumps are tested
    // like threads, and lines that differ enough keep the edge they had.
    if (ciede2000(paper, srgb_to_lab(line.color)) < hardly_seen) line.edge = pencil;
  }
}

std::string preview_svg(const StitchedDesign& design, const PreviewOptions& options) {
  auto tenths = [](double value) { return fixed_text(value, 1); };
  auto hundredths = [](double value) { return fixed_text(value, 2); };
  PreviewFrame frame = preview_frame(design, options);
  // Width and height stand in mm with the same numbers in the `viewBox`, so one unit of the
  // drawing is 1 mm.
  std::string svg = fmt::format(
      R"(<svg xmlns="http://www.w3.org/2000/svg" width="{2}mm" height="{3}mm" viewBox="{0} {1} {2} {3}">)"
      R"(<rect x="{0}" y="{1}" width="{2}" height="{3}" fill="{4}"/>)",
      tenths(frame.left), tenths(frame.top), tenths(frame.width), tenths(frame.height),
      hex_text(options.background));
  if (options.hoop) {
    svg += fmt::format(R"(<rect x="{}" y="{}" width="{}" height="{}" rx="{}" fill="none" stroke="{}" )"
                       R"(stroke-width="{}" stroke-dasharray="{} {}"/>)",
                       tenths(-options.hoop->width / 2), tenths(-options.hoop->height / 2),
                       tenths(options.hoop->width), tenths(options.hoop->height), hoop_corner,
                       hex_text(hoop_color), hoop_width, hoop_dash, hoop_gap);
  }
  std::vector<PreviewLine> lines = preview_lines(design.blocks, options.show_jumps);
  std::size_t expected = svg.size();
  // An estimate that saves regrowing the string: 200 for the tags of a line and 15 for a point, as
  // "-12.34,56.78 " takes 13. Longer text still fits, at the price of a new allocation.
  for (const PreviewLine& line : lines) expected += 200 + 15 * line.points.size();
  svg.reserve(expected);
  for (const PreviewLine& line : lines) {
    if (line.is_jump) {
      // `preview_lines` gives every jump exactly two points.
      Point from = line.points[0] / 10, to = line.points[1] / 10;
      svg += fmt::format(R"(<line x1="{}" y1="{}" x2="{}" y2="{}" stroke="#888" stroke-width="{}" )"
                         R"(stroke-dasharray="{} {}"/>)",
                         hundredths(from.x), hundredths(from.y), hundredths(to.x), hundredths(to.y),
                         jump_width, jump_dash, jump_dash);
      continue;
    }
    svg += fmt::format(R"(<polyline fill="none" stroke-linejoin="round" stroke-linecap="round" )"
                       R"(stroke-width="{}" stroke="{}" points=")",
                       hundredths(options.stroke_width), hex_text(line.color));
    for (Point point : line.points) {
      svg += hundredths(point.x / 10);
      svg += ',';
      svg += hundredths(point.y / 10);
      svg += ' ';
    }
    svg += "\"/>";
  }
  svg += "</svg>\n";
  return svg;
}

Bytes preview_png(const StitchedDesign& design, const PreviewOptions& options, std::uint32_t width) {
  // The lines are made once, out here, because the function below is called again for every strip
  // of the picture. Inside it the order counts: what is drawn later covers what came before, so
  // the thread lies over the hoop.
  std::vector<PreviewLine> lines = preview_lines(design.blocks, options.show_jumps);
  if (options.edge_pale_threads) add_pale_edges(lines, options.background);
  return PreviewCanvas::png_of(preview_frame(design, options), width, [&](PreviewCanvas& canvas) {
    canvas.draw_background(options.background);
    if (options.hoop) canvas.draw_hoop(*options.hoop);
    canvas.draw(lines, options.stroke_width);
  });
}

}  // namespace purnel
