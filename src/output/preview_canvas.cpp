/*
 * Paints preview lines with cairo into a buffer of pixels and turns that into a PNG. Each drawing
 * method puts a `Rows` over part of the buffer, which sets up the scale and offset so that cairo
 * can be given mm of the frame. `draw` splits the buffer into bands for several threads. The
 * public constructor holds the whole picture, for `png`, `lay` and `fade`; `png_of` holds one
 * strip and has it drawn anew for each stretch of rows. `begin_strip` sizes and clears the buffer,
 * so it comes before any drawing.
 */
#include "output/preview_canvas.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <new>
#include <numbers>

#include "base/budget.h"
#include "base/error.h"
#include "base/numbers.h"
#include "base/parallel.h"
#include "image/png_writer.h"
#include "output/cairo.h"

namespace purnel {

namespace {

struct Release {
  void operator()(cairo_t* context) const { cairo_destroy(context); }
  void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
};

/// After a failure cairo draws nothing more, without a word.
void require_success(cairo_t* context) {
  // The status sticks to the context, so one check after several calls finds a failure in any of
  // them. A context made for a failed surface carries that failure too.
  cairo_status_t status = cairo_status(context);
  if (status == CAIRO_STATUS_NO_MEMORY) throw std::bad_alloc();
  if (status != CAIRO_STATUS_SUCCESS) throw Error("allocating preview");
}

void set_color(cairo_t* context, Rgb color) {
  cairo_set_source_rgb(context, color.r / 255.0, color.g / 255.0, color.b / 255.0);
}

/// cairo keeps colours darkened by how see-through they are.
std::uint8_t straight(std::uint32_t value, std::uint32_t alpha) {
  // Undoes the darkening, rounded: 100 at alpha 200 gives (25500 + 100) / 200 = 128. Alpha 0 would
  // divide by zero, and at 255 nothing was darkened. The limit catches a value that rounding left
  // above its alpha.
  if (alpha == 0 || alpha == 255) return static_cast<std::uint8_t>(value);
  return static_cast<std::uint8_t>(std::min(255U, (value * 255 + alpha / 2) / alpha));
}

/// A pixel with each of its four bytes changed.
template <class Change>
std::uint32_t map_channels(std::uint32_t pixel, Change change) {
  std::uint32_t changed = 0;
  // `change` gets the byte and its shift. Its result has to stay within 255, or it would spill
  // into the next channel.
  for (int shift : {0, 8, 16, 24}) changed |= change(pixel >> shift & 0xff, shift) << shift;
  return changed;
}

}  // namespace

/// Some rows of a canvas to draw on, in mm. Different rows can be drawn on different threads.
class PreviewCanvas::Rows {
 public:
  // The surface draws straight into the canvas's pixels and doesn't own them, so the buffer
  // mustn't be resized while a `Rows` exists. `first` counts from the start of the buffer.
  Rows(PreviewCanvas& canvas, int first, int count)
      : surface_(cairo_image_surface_create_for_data(
            reinterpret_cast<unsigned char*>(canvas.pixels_.data() +
                                             static_cast<std::ptrdiff_t>(first) * canvas.width_),
            CAIRO_FORMAT_ARGB32, canvas.width_, count, canvas.width_ * 4)),
        context_(cairo_create(surface_.get())) {
    require_success(context_.get());
    // From here `first` counts from the top of the whole picture, which places a strip correctly
    // within the frame.
    first += canvas.first_row_;
    const PreviewFrame& frame = canvas.frame_;
    // The side that fits exactly gives the scale.
    double scale = std::min(canvas.width_ / frame.width, canvas.height_ / frame.height);
    // At 10 pixels per mm, with the frame's top at -50 mm, row 512 lies at (-50 + 51.2) * 10 = 12,
    // in the unit of the stitches.
    top_ = (frame.top + first / scale) * 10;
    bottom_ = (frame.top + (first + count) / scale) * 10;
    rows_per_unit_ = scale / 10;
    // cairo applies the later call to a point first, so the offset is in mm and the scale follows.
    // In the same example 1.2 mm is moved to 0 and lands on the first row.
    cairo_scale(context_.get(), scale, scale);
    cairo_translate(context_.get(), -frame.left, -frame.top - first / scale);
    cairo_set_line_join(context_.get(), CAIRO_LINE_JOIN_ROUND);
    // Not the fast setting: with that, cairo 1.16 corrupts the heap on dense designs.
    cairo_set_antialias(context_.get(), CAIRO_ANTIALIAS_GOOD);
  }

  cairo_t* context() const { return context_.get(); }

  void draw(const PreviewLine& line, double stroke_width) {
    stroke(line, line.color, line.is_jump ? jump_width : stroke_width);
  }

  void draw_edge(const PreviewLine& line, double stroke_width) {
    // Needs an edge to be set. Drawn 2.2 times as wide and then covered by the stitch, it shows by
    // 0.6 of the stitch's width on each side.
    stroke(line, *line.edge, stroke_width * 2.2);
  }

 private:
  /// cairo takes time for every crossing within a path, so a long line is drawn in stretches.
  void stroke(const PreviewLine& line, Rgb color, double width) {
    constexpr std::size_t longest_stretch = 64;
    std::span<const Point> rest = line.points;
    // Each stretch begins with the last point of the one before, so that no stitch is lost. 130
    // points are drawn as 0 to 64, 64 to 128 and 128 to 129.
    for (; rest.size() > longest_stretch + 1; rest = rest.subspan(longest_stretch)) {
      stroke(rest.first(longest_stretch + 1), line.is_jump, color, width);
    }
    stroke(rest, line.is_jump, color, width);
  }

  void stroke(std::span<const Point> points, bool is_jump, Rgb color, double width) {
    auto [highest, lowest] =
        std::minmax_element(points.begin(), points.end(), [](Point a, Point b) { return a.y < b.y; });
    double reach = width * 10;
    // The test for no points has to come first, as the two iterators then point to nothing.
    // `reach` is the full width where half would touch, which leaves room for soft edges.
    if (points.empty() || lowest->y + reach < top_ || highest->y - reach > bottom_) return;
    spend(cost_of(points));
    // Without a current point, the first `cairo_line_to` only moves there. `cairo_stroke` clears
    // the path, so each stretch starts afresh.
    for (Point point : points) cairo_line_to(context(), point.x / 10, point.y / 10);
    set_color(context(), color);
    cairo_set_line_width(context(), width);
    cairo_set_line_cap(context(), is_jump ? CAIRO_LINE_CAP_BUTT : CAIRO_LINE_CAP_ROUND);
    // One length serves for both dash and gap; a count of 0 turns dashes off.
    cairo_set_dash(context(), &jump_dash, is_jump ? 1 : 0, 0);
    cairo_stroke(context());
    require_success(context());
  }

  /// cairo's time goes by the rows of pixels that each stitch passes.
  double cost_of(std::span<const Point> points) const {
    constexpr double steps_per_row = 25;
    double height = 0;
    for (std::size_t i = 1; i < points.size(); ++i) {
      // Clamping leaves only the height within these rows. At 10 pixels per mm, a stitch going
      // down 3 mm passes 30 rows and adds 30 * 25 = 750 steps; one wholly above or below adds just
      // the cost of its point.
      height += std::abs(std::clamp(points[i].y, top_, bottom_) - std::clamp(points[i - 1].y, top_, bottom_));
    }
    return static_cast<double>(points.size()) * steps_per_point + height * rows_per_unit_ * steps_per_row;
  }

  // The context is made from the surface and has to go before it. Members are destroyed in
  // reverse, so this order matters.
  std::unique_ptr<cairo_surface_t, Release> surface_;
  std::unique_ptr<cairo_t, Release> context_;
  double top_ = 0;  // 0.1 mm
  double bottom_ = 0;
  double rows_per_unit_ = 0;
};

PreviewCanvas::PreviewCanvas(const PreviewFrame& frame, std::uint32_t width)
    : PreviewCanvas(frame, width, 4096) {}

PreviewCanvas::PreviewCanvas(const PreviewFrame& frame, std::uint32_t width, int most_rows) : frame_(frame) {
  constexpr double smallest = 64, largest = 4096;
  double across = std::clamp<double>(width, smallest, largest);
  double down = across * frame.height / frame.width;
  if (down > largest) {
    // Too tall a picture gets narrower instead. A frame of 100 x 500 mm at 1000 pixels would be
    // 5000 down, so it becomes 819.2 x 4096, rounded up to 820 x 4096.
    across = largest * frame.width / frame.height;
    down = largest;
  }
  // Written as a negation so that NaN, as from a frame of 0 by 0, fails as well.
  if (!(across > 0 && down > 0)) throw Error("allocating preview");
  width_ = to_count<int>(std::ceil(across));
  height_ = to_count<int>(std::ceil(down));
  begin_strip(0, most_rows);
}

void PreviewCanvas::begin_strip(int first_row, int most_rows) {
  first_row_ = first_row;
  // The last strip takes what is left: 1300 rows in strips of 512 make 512, 512 and 276.
  row_count_ = std::min(most_rows, height_ - first_row);
  pixels_.assign(static_cast<std::size_t>(width_) * static_cast<std::size_t>(row_count_), 0);
}

Bytes PreviewCanvas::png_of(const PreviewFrame& frame, std::uint32_t width,
                            const std::function<void(PreviewCanvas&)>& draw) {
  constexpr int strip_rows = 512;
  PreviewCanvas strip(frame, width, strip_rows);
  return png_bytes(static_cast<std::size_t>(strip.width_), static_cast<std::size_t>(strip.height_),
                   [&](std::size_t y, std::uint8_t* rgba) {
                     std::size_t row = y % strip_rows;
                     // A strip is drawn when its first row is asked for, so this relies on rows
                     // being asked for in order from 0.
                     if (row == 0) {
                       strip.begin_strip(static_cast<int>(y), strip_rows);
                       draw(strip);
                     }
                     strip.copy_row(row, rgba);
                   });
}

void PreviewCanvas::draw_background(Rgb color) {
  Rows all(*this, 0, row_count_);
  set_color(all.context(), color);
  cairo_rectangle(all.context(), frame_.left, frame_.top, frame_.width, frame_.height);
  cairo_fill(all.context());
  require_success(all.context());
}

void PreviewCanvas::draw_hoop(HoopSize hoop) {
  constexpr double quarter = std::numbers::pi / 2;
  constexpr double dashes[] = {hoop_dash, hoop_gap};
  Rows all(*this, 0, row_count_);
  cairo_t* context = all.context();
  // The centres of the round corners. cairo joins the arcs by straight lines, which make the
  // sides; angles grow clockwise here, as y points down, so the path starts at the top right.
  double right = hoop.width / 2 - hoop_corner, bottom = hoop.height / 2 - hoop_corner;
  cairo_arc(context, right, -bottom, hoop_corner, -quarter, 0);
  cairo_arc(context, right, bottom, hoop_corner, 0, quarter);
  cairo_arc(context, -right, bottom, hoop_corner, quarter, 2 * quarter);
  cairo_arc(context, -right, -bottom, hoop_corner, 2 * quarter, 3 * quarter);
  cairo_close_path(context);
  set_color(context, hoop_color);
  cairo_set_line_width(context, hoop_width);
  cairo_set_dash(context, dashes, 2, 0);
  cairo_stroke(context);
  require_success(context);
}

void PreviewCanvas::draw(std::span<const PreviewLine> lines, double stroke_width) {
  constexpr int rows_at_once = 128;
  int bands = (row_count_ + rows_at_once - 1) / rows_at_once;
  // No two bands share a row, so the threads need no lock. Each band goes through all lines in
  // order, and `stroke` skips those that miss it. 276 rows make bands of 128, 128 and 20.
  parallel_for(static_cast<std::size_t>(bands), [&](std::size_t band) {
    int first = static_cast<int>(band) * rows_at_once;
    Rows rows(*this, first, std::min(rows_at_once, row_count_ - first));
    for (std::size_t i = 0; i < lines.size(); ++i) {
      // All edges of a colour lie below its stitches, so that its runs don't part each other.
      bool begins_color = i == 0 || lines[i].color != lines[i - 1].color;
      // At the first of several neighbouring lines of one colour, the edges of all of them are
      // drawn, before any of their stitches.
      for (std::size_t j = i; begins_color && j < lines.size() && lines[j].color == lines[i].color; ++j) {
        if (lines[j].edge) rows.draw_edge(lines[j], stroke_width);
      }
      rows.draw(lines[i], stroke_width);
    }
  });
}

void PreviewCanvas::draw_centre_mark(double arm) {
  constexpr Rgb ink{0, 0, 0}, rim{255, 255, 255};
  const double end = 10 * arm;
  // Both bars have the same ink, so both rims are drawn before either bar and the white doesn't
  // cut through the crossing.
  const PreviewLine cross[] = {{{{-end, 0}, {end, 0}}, ink, false, rim},
                               {{{0, -end}, {0, end}}, ink, false, rim}};
  draw(cross, arm / 8);
}

void PreviewCanvas::lay(const PreviewCanvas& layer) {
  for (std::size_t i = 0; i < pixels_.size(); ++i) {
    // `at` throws if the layer has fewer pixels than this canvas.
    std::uint32_t top = layer.pixels_.at(i);
    if (top == 0) continue;
    std::uint32_t seen = 255 - (top >> 24);  // of what lies below
    pixels_[i] = map_channels(pixels_[i], [&](std::uint32_t value, int shift) {
      // The layer's colour is already darkened by its alpha, so only what lies below is scaled. A
      // 64 with alpha 128 over 255 gives 64 + (255 * 127 + 127) / 255 = 191.
      return (top >> shift & 0xff) + (value * seen + 127) / 255;
    });
  }
}

void PreviewCanvas::fade(Rgb paper) {
  const std::uint32_t goal = 0xff000000U | static_cast<std::uint32_t>(paper.r << 16 | paper.g << 8 | paper.b);
  for (std::uint32_t& pixel : pixels_) {
    if (pixel == 0) continue;
    std::uint32_t alpha = pixel >> 24;
    pixel = map_channels(pixel, [&](std::uint32_t value, int shift) {
      // One part of the old value and four of the paper, which is first darkened by the pixel's
      // alpha; 637 is half the divisor, for rounding. On an opaque pixel, 0 goes to 204 where the
      // paper has 255. The goal's own alpha is 255, so the pixel's alpha comes out unchanged.
      return (value * 255 + 4 * (goal >> shift & 0xff) * alpha + 637) / (5 * 255);
    });
  }
}

Bytes PreviewCanvas::png() const {
  // Needs a canvas that holds every row, as the public constructor makes it.
  return png_bytes(static_cast<std::size_t>(width_), static_cast<std::size_t>(height_),
                   [&](std::size_t y, std::uint8_t* rgba) { copy_row(y, rgba); });
}

void PreviewCanvas::copy_row(std::size_t row, std::uint8_t* rgba) const {
  auto width = static_cast<std::size_t>(width_);
  for (std::uint32_t pixel : std::span(pixels_).subspan(row * width, width)) {
    std::uint32_t alpha = pixel >> 24;
    // The buffer has alpha on top and then red, green and blue; the row is written as red, green,
    // blue and alpha, so `rgba` needs room for four bytes per pixel.
    for (int shift : {16, 8, 0}) *rgba++ = straight(pixel >> shift & 0xff, alpha);
    *rgba++ = static_cast<std::uint8_t>(alpha);
  }
}

}  // namespace purnel
