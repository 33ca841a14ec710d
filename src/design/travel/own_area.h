#pragma once

#include <optional>
#include <span>
#include <vector>

#include "design/travel/nearby/shape_index.h"
#include "design/travel/outline_travel.h"
#include "geom/polygons/shapes.h"
#include "geom/winding.h"

namespace purnel {

/// The area that one object's own stitches cover, made ready for questions about travel in it. That costs
/// as much as many stitches, but it can be done for all objects at once.
class OwnArea {
 public:
  /// With a `margin` above 0, thread counts as inside up to so far beyond the edge and a little more.
  /// `separate_areas` is what `overlay_shape` makes of the area. Of letters, `dots` marks those that are
  /// none.
  OwnArea(FilledShape area, std::span<const OverlayPolygon> separate_areas, double margin,
          const std::vector<char>& dots = {});

  OwnArea(const OwnArea&) = delete;
  OwnArea& operator=(const OwnArea&) = delete;

  const KeyedShape& shape() const { return shape_; }
  const WindingIndex& index() const { return *index_; }

  /// Which of its dots a needle point belongs to: separate areas that are small beside the pen, or cover less
  /// than any letter, as accents and hyphens do. None for a point in another.
  std::optional<std::size_t> dot_at(Point point) const;

  /// 0.5 mm inside the edge.
  const TravelOutline& outline() const { return *outline_; }

 private:
  FilledShape area_;
  KeyedShape shape_;  // of the rings above
  std::vector<OverlayPolygon> dot_rings_;
  std::vector<KeyedShape> dots_;  // of these
  // Always there, but made side by side.
  std::optional<WindingIndex> index_;
  std::optional<TravelOutline> outline_;
};

}  // namespace purnel
