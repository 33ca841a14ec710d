/*
 * Makes ready-to-trace input from a function that names the label at any place, with colours
 * blended at edges as by partial coverage. The constructor samples each pixel, stores the mean
 * colour in the picture and the commonest label in the map, and fills in the context that tracing
 * reads. Tests may then change the options or single colours before they trace. A seeded painter
 * of overlapping shapes supplies irregular pictures.
 */
#pragma once

#include <algorithm>
#include <functional>
#include <random>
#include <vector>

#include "geom/point.h"
#include "tracer/layers/layer_context.h"
#include "tracer/outlines/trace_layer.h"

namespace purnel {

/// A picture painted in known colours, each pixel labelled with the colour that covers most of it: what the
/// colour analysis would hand over at its best.
struct PaintedLayers {
  using Painter = std::function<Label(Point)>;

  /// A pixel mixes the colours at `samples` × `samples` places in it: 1 gives hard edges.
  PaintedLayers(std::uint32_t width, std::uint32_t height, const Painter& label_at, int samples = 8)
      : picture(RgbaImage::blank(width, height)), context{options,         make_trace_tuning(options),
                                                          picture,         width,
                                                          height,          quantised,
                                                          quantised.labels} {
    quantised.palette = {{255, 255, 255}, {0, 0, 0}, {220, 30, 30}, {30, 60, 220}};
    // The boxes are not fitted to the labels; a test that depends on a tight box must set it.
    context.boxes.assign(quantised.palette.size(), PixelBox{0, 0, width, height});
    // Label n has rank n, which is why a layer can be named by one number, used as both rank and
    // label.
    context.ranks = {0, 1, 2, 3};
    context.anchor_limit = 1'000'000;
    for (std::uint32_t y = 0; y < height; ++y) {
      for (std::uint32_t x = 0; x < width; ++x) {
        RealRgb sum;
        std::vector<int> votes(quantised.palette.size());
        for (int i = 0; i < samples * samples; ++i) {
          // Samples sit in the middle of a grid of cells: a single one at 0.5, eight per side at
          // 1/16, 3/16 and on to 15/16. An edge at a multiple of 1/8 therefore never runs through
          // a sample.
          Label label = label_at({x + (i % samples + 0.5) / samples, y + (i / samples + 0.5) / samples});
          sum += real_rgb(quantised.palette.at(label));
          ++votes[label];
        }
        set_colour(x, y, sum / (samples * samples));
        // The first maximum wins, so a tied pixel goes to the lower label.
        quantised.labels.push_back(static_cast<Label>(std::ranges::max_element(votes) - votes.begin()));
      }
    }
  }

  // Changes the colour alone; the pixel's label stays as it was.
  void set_colour(std::size_t x, std::size_t y, RealRgb colour) {
    Rgb whole = rounded_rgb(colour);
    std::ranges::copy(std::array<std::uint8_t, 4>{whole.r, whole.g, whole.b, 255}, picture.at(x, y));
  }

  std::optional<std::vector<TracedShape>> trace(std::size_t layer) const {
    TraceProgress progress = always_go_on;
    LayerJobs jobs{context, progress, 1};
    return trace_layer(jobs, {layer, layer});
  }

  // These three must stay above the context, which is built from them: members are initialised in
  // the order of declaration. Later changes to the options take effect through the context, but
  // its tuning was computed from the defaults.
  TraceOptions options;
  RgbaImage picture;
  QuantisedPicture quantised;
  LayerContext context;
};

inline bool lies_in(Point place, Point low, Point high) {
  return place.x > low.x && place.x < high.x && place.y > low.y && place.y < high.y;
}

/// Discs and boxes thrown over each other on 64 × 64 pixels, large and tiny.
inline PaintedLayers::Painter confetti(unsigned seed) {
  std::mt19937 random(seed);
  // Dividing by hand keeps a seed's picture the same everywhere, which the standard's
  // distributions do not promise. Results lie from 0 up to but not including the given most.
  auto up_to = [&](double most) { return static_cast<double>(random() % 10'000) / 10'000 * most; };
  std::vector<std::pair<Point, double>> spots;
  for (int i = 0; i < 24; ++i) spots.push_back({{up_to(64), up_to(64)}, 0.6 + up_to(0.6 * i)});
  // The spots are captured by value because the painter outlives this call.
  return [spots](Point at) -> Label {
    // The first hit wins, so early spots, which are small, lie on top of later ones, whose size
    // can approach 14.4.
    for (std::size_t i = 0; i < spots.size(); ++i) {
      auto [centre, size] = spots[i];
      // The size is a disc's radius but half a box's width, so boxes are twice as wide as high.
      Point half = {size, size / 2};
      if (i % 3 ? distance(at, centre) < size : lies_in(at, centre - half, centre + half)) return i % 4;
    }
    return 0;
  };
}

}  // namespace purnel
