#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "document/design_object.h"
#include "geom/box.h"
#include "geom/polyline.h"
#include "geom/winding.h"

namespace purnel {

/// Answers whether a band that shows of a layer is nothing but the soft edge of a picture.
///
/// Drawing programs trace pictures in stacked colours: each shape lies on a larger one for every colour in
/// which its edge blurs. What shows of these are bands no wider than a thread, whose colours lie between
/// those on both sides.
class SoftEdges {
 public:
  /// The `layers` are in sewing order. `boxes` has one for each of them, empty if it isn't sewn.
  SoftEdges(const std::vector<DesignObject>& objects, std::span<const std::size_t> layers,
            std::span<const Box> boxes)
      : objects_(objects), layers_(layers), boxes_(boxes), areas_(layers.size()) {}

  bool is_soft_edge(std::size_t place, const Shape& band);

 private:
  using Place = std::optional<std::size_t>;  // none is bare cloth

  bool covers(std::size_t place, Point point);
  Place top_at(Point point, std::span<const std::size_t> from_top);
  bool is_blurred_at(const PathSample& edge, std::size_t place, std::span<const std::size_t> from_top);
  Rgb colour(Place place) const;

  const std::vector<DesignObject>& objects_;
  std::span<const std::size_t> layers_;
  std::span<const Box> boxes_;
  std::vector<std::optional<WindingIndex>> areas_;  // as drawn, of the layers that were looked at
  std::size_t looked_at_ = 0;                       // boxes and edges, not yet spent
};

}  // namespace purnel
