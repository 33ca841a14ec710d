#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "base/bytes.h"
#include "output/preview.h"

namespace purnel {

/// What a preview shows, in mm.
struct PreviewFrame {
  double left = 0;
  double top = 0;
  double width = 0;
  double height = 0;
};

// How the lines of a preview look, in mm.
inline constexpr double jump_width = 0.08, jump_dash = 0.4;
inline constexpr Rgb jump_color{0x88, 0x88, 0x88};
inline constexpr double hoop_width = 0.3, hoop_dash = 2, hoop_gap = 1, hoop_corner = 4;
inline constexpr Rgb hoop_color{0x9a, 0x94, 0x88};

/// The pixels of a preview while it is drawn.
class PreviewCanvas {
 public:
  /// Nothing but see-through pixels: `width` of them across, from 64 to 4096, and at most 4096 down.
  PreviewCanvas(const PreviewFrame& frame, std::uint32_t width);

  /// The picture that `draw` makes on such a canvas. It is called for one strip of the picture after the
  /// other, so that a large one never lies in memory whole.
  static Bytes png_of(const PreviewFrame& frame, std::uint32_t width,
                      const std::function<void(PreviewCanvas&)>& draw);

  std::size_t pixel_count() const { return pixels_.size(); }

  void draw_background(Rgb color);
  void draw_hoop(HoopSize hoop);
  void draw(std::span<const PreviewLine> lines, double stroke_width);

  /// A cross at (0, 0), the middle of the hoop, that shows on any thread. Its arms are `arm` mm long.
  void draw_centre_mark(double arm);

  /// Lays another canvas of the same frame and width on this one.
  void lay(const PreviewCanvas& layer);

  /// Takes all colours four fifths of the way to that of the paper.
  void fade(Rgb paper);

  Bytes png() const;

 private:
  class Rows;

  PreviewCanvas(const PreviewFrame& frame, std::uint32_t width, int most_rows);
  void begin_strip(int first_row, int most_rows);
  void copy_row(std::size_t row, std::uint8_t* rgba) const;

  PreviewFrame frame_;
  int width_ = 0;
  int height_ = 0;
  int first_row_ = 0;  // of those that `pixels_` holds
  int row_count_ = 0;

  /// As cairo keeps them: alpha in the highest byte, then red, green and blue.
  std::vector<std::uint32_t> pixels_;
};

}  // namespace purnel
