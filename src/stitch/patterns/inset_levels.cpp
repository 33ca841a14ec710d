#include "stitch/patterns/inset_levels.h"

#include <algorithm>
#include <cmath>

#include "base/budget.h"
#include "base/numbers.h"
#include "base/parallel.h"
#include "geom/box.h"
#include "geom/convex_inset.h"
#include "geom/ring.h"
#include "geom/shapes.h"

namespace purnel {

namespace {

/// Levels that are worked out side by side; some may turn out to lie past the end. Not the number of threads:
/// what is spent must be the same on every machine.
constexpr std::size_t levels_at_once = 8;

/// The deeper the edges of a shape move, the more of the others each one runs across. As measured.
Shape deep_inset(const Shape& shape, const Box& box, double depth) {
  double points = 0;
  for (const Ring& ring : shape) points += static_cast<double>(ring.size());
  spend(points * points * depth / std::max(box.max.x - box.min.x, box.max.y - box.min.y));
  return offset_shape(shape, FillRule::NonZero, -depth);
}

}  // namespace

std::vector<Shape> inset_levels(std::span<const Ring> rings, FillRule rule, double spacing,
                                std::size_t most_levels) {
  Shape shape = normalize_shape(rings, rule);
  Box box = box_around(shape);
  double deepest = std::min(box.max.x - box.min.x, box.max.y - box.min.y) / 2;
  most_levels = std::min(most_levels, to_count<std::size_t>(deepest / spacing + 0.5));

  std::optional<ConvexInset> convex = shape.size() == 1 ? ConvexInset::of(shape[0]) : std::nullopt;
  auto rings_of_level = [&](std::size_t level) {
    double depth = (static_cast<double>(level) + 0.5) * spacing;
    Shape inset = convex ? Shape{convex->shrunk_by(depth)} : deep_inset(shape, box, depth);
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
