#include "import/tracing/picture_sample.h"

#include <cmath>

#include "base/numbers.h"
#include "geom/winding.h"
#include "tracer/pixels/colour.h"
#include "tracer/pixels/pixels.h"

namespace purnel {

PictureSample sample_picture(const RgbaImage& picture, std::span<const Ring> rings, double scale) {
  constexpr double most_points = 4000;
  const Box box = box_around(rings);
  const double left = std::fmax(std::floor(box.min.x / scale), 0),
               top = std::fmax(std::floor(box.min.y / scale), 0);
  const double right = std::fmin(std::ceil(box.max.x / scale), picture.width);
  const double bottom = std::fmin(std::ceil(box.max.y / scale), picture.height);
  const double step = std::fmax(std::sqrt((bottom - top) * (right - left) / most_points), 1);

  const WindingIndex inside(rings, FillRule::EvenOdd);
  PictureSample sample;
  RealRgb sum;
  for (double y = top + 0.5; y < bottom; y += step) {
    for (double x = left + 0.5; x < right; x += step) {
      if (!inside.contains(Point{x, y} * scale)) continue;
      const std::size_t pixel = to_count<std::size_t>(y) * picture.width + to_count<std::size_t>(x);
      if (is_opaque(picture, pixel)) {
        ++sample.opaque;
        sum += real_rgb(colour_at(picture, pixel));
      } else {
        ++sample.transparent;
      }
    }
  }
  if (sample.opaque > 0) sample.mean = rounded_rgb(sum / static_cast<double>(sample.opaque));
  return sample;
}

}  // namespace purnel
