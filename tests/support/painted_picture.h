#pragma once

#include <cmath>
#include <functional>
#include <optional>

#include "geom/point.h"
#include "image/rgba_image.h"
#include "tracer/pixels/colour.h"

namespace purnel {

/// None is the transparent sheet.
using Paint = std::optional<Rgb>;

/// Each pixel mixes the paint at `samples` × `samples` places in it: 1 gives hard edges.
inline RgbaImage painted_picture(std::uint32_t width, std::uint32_t height,
                                 const std::function<Paint(Point)>& paint_at, int samples = 8) {
  RgbaImage picture = RgbaImage::blank(width, height);
  for (std::uint32_t y = 0; y < height; ++y) {
    for (std::uint32_t x = 0; x < width; ++x) {
      RealRgb sum;
      double covered = 0;
      for (int i = 0; i < samples * samples; ++i) {
        const Paint paint = paint_at({x + (i % samples + 0.5) / samples, y + (i / samples + 0.5) / samples});
        if (!paint) continue;
        sum += real_rgb(*paint);
        ++covered;
      }
      if (covered == 0) continue;
      const Rgb colour = rounded_rgb(sum / covered);
      const auto alpha = static_cast<std::uint8_t>(std::lround(255 * covered / (samples * samples)));
      std::ranges::copy(std::initializer_list<std::uint8_t>{colour.r, colour.g, colour.b, alpha},
                        picture.at(x, y));
    }
  }
  return picture;
}

/// A ring of radii 10 and 20 in the middle of 80 × 60 pixels.
inline RgbaImage ring_picture(Rgb ink, Paint sheet, int samples = 8) {
  auto paint_at = [&](Point place) {
    const double radius = distance(place, {40, 30});
    return radius > 10 && radius < 20 ? ink : sheet;
  };
  return painted_picture(80, 60, paint_at, samples);
}

}  // namespace purnel
