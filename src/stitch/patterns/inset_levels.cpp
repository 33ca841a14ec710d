#include "stitch/patterns/inset_levels.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"
#include "base/parallel.h"
#include "geom/box.h"
#include "geom/polygons/convex_inset.h"
#include "geom/polygons/shape_inset.h"
#include "geom/polygons/shapes.h"
#include "geom/ring.h"
#include "geom/simplify.h"

namespace purnel {

namespace {

/// Levels that are worked out side by side; some may turn out to lie past the end. Not the number of threads:
/// what is spent must be the same on every machine.
constexpr std::size_t levels_at_once = 8;

// The time of a deep inset grows with the square of the points. A ring with more than so many loses those
// that move it by less than 0.01 mm.
constexpr std::size_t many_points = 300;
constexpr double unseen = 0.1;

Shape without_needless_points(Shape shape) {
  for (Ring& ring : shape) {
    if (ring.size() > many_points) ring = simplify_ring(ring, unseen).value_or(ring);
  }
  return shape;
}

}  // namespace

std::vector<Shape> inset_levels(std::span<const Ring> rings, FillRule rule, double spacing,
                                std::size_t most_levels) {
  Shape shape = normalize_shape(rings, rule);
  Box box = box_around(shape);
  double deepest = std::min(box.max.x - box.min.x, box.max.y - box.min.y) / 2;
  most_levels = std::min(most_levels, to_count<std::size_t>(deepest / spacing + 0.5));

  std::optional<ConvexInset> convex = shape.size() == 1 ? ConvexInset::of(shape[0]) : std::nullopt;
  std::optional<ShapeInset> general;
  if (!convex) general.emplace(without_needless_points(std::move(shape)), FillRule::NonZero);
  auto rings_of_level = [&](std::size_t level) {
    double depth = (static_cast<double>(level) + 0.5) * spacing;
    Shape inset = general ? general->shrunk_by(depth) : Shape{convex->shrunk_by(depth)};
    std::erase_if(inset,
                  [spacing](const Ring& ring) { return !(std::abs(signed_area(ring)) > spacing * spacing); });
    return inset;
  };
  std::vector<Shape> levels;
  while (levels.size() < most_levels) {
    std::size_t first = levels.size();
    std::size_t count = std::min(convex ? 1 : levels_at_once, most_levels - first);
    for (Shape& level : parallel_map(count, [&](std::size_t i) { return rings_of_level(first + i); })) {
      if (level.empty()) return levels;
      levels.push_back(std::move(level));
    }
  }
  return levels;
}

}  // namespace purnel
