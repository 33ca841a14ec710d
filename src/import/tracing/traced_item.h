#pragma once

// A traced shape on its way to being sewn: the path that is written, and polygons to measure and cut it with.

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "geom/box.h"
#include "geom/curves/geom_path.h"
#include "params/colour.h"
#include "tracer/output.h"

namespace purnel {

struct ShapeMeasures {
  double area_mm2 = 0;
  /// Twice the area over the perimeter: the width of a long strip, half that of a square.
  double mean_width_mm = 0;
  std::size_t pieces = 0;
  std::size_t holes = 0;
};

/// Of rings in 0.1 mm, read under the even-odd rule.
ShapeMeasures measure_shape(std::span<const Ring> rings);

struct TracedItem {
  enum class Kind : std::uint8_t { RoundLine, SquareLine, Region };

  /// In sewing order: what is thin covers the edges of what is wide.
  enum class Layer : std::uint8_t { Areas, Details, Frames, Lines };

  Kind kind = Kind::Region;
  /// In pixels, as is `stroke_width`.
  std::vector<GeomElement> path;
  double stroke_width = 0;
  /// A region's outline in 0.1 mm, read under the even-odd rule; lines have none.
  Shape rings;
  Box bounds = empty_box;
  ShapeMeasures measures;

  /// Its place among the tracer's shapes.
  std::size_t source_index = 0;
  std::uint64_t weight = 0;
  /// Of the thread, and of the picture.
  Rgb colour;
  Rgb traced_colour;

  Layer layer = Layer::Areas;
  bool satin = false;
  /// Whether lines are small letters.
  bool is_text = false;
  /// In degrees; none stands for 0.
  std::optional<int> fill_angle;

  bool is_region() const { return kind == Kind::Region; }
};

/// `scale`, here and elsewhere, is the size of a pixel in 0.1 mm.
TracedItem make_traced_item(const TracedShape& shape, std::size_t source_index, double scale);

/// Gives a region a new outline, which has straight segments only.
void rebuild_item(TracedItem& item, Shape rings, double scale);

/// The others keep their order.
void remove_marked(std::vector<TracedItem>& items, const std::vector<char>& marks);

std::size_t count_points(std::span<const Ring> rings);

/// Whether the boxes have more in common than a border.
inline bool share_area(const Box& a, const Box& b) {
  return a.max.x > b.min.x && a.min.x < b.max.x && a.max.y > b.min.y && a.min.y < b.max.y;
}

}  // namespace purnel
