#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <span>

#include "design/travel/nearby/edge_grid.h"
#include "design/travel/routes/route_grid.h"
#include "geom/winding.h"

namespace purnel {

/// Answers what lies in a shape or near it. The rings must outlive it.
class ShapeIndex {
 public:
  explicit ShapeIndex(const ShapeView& shape)
      : rings_(shape.rings), inside_(shape.rings, shape.rule), edges_(shape.rings, true) {}

  bool contains(Point point) const { return inside_.contains(point); }
  const WindingIndex& inside() const { return inside_; }

  /// Whether the point lies in the shape or at most `reach` away from one of its edges.
  bool is_near(Point point, double reach) const;

 private:
  std::span<const Ring> rings_;
  WindingIndex inside_;
  EdgeGrid edges_;
};

/// A shape whose rings belong to somebody else, with what is often asked about it. Equal shapes have equal
/// keys. Copies share their index, which is made at its first use.
class KeyedShape {
 public:
  KeyedShape(std::span<const Ring> rings, FillRule rule);

  ShapeView shape;
  Box box;
  std::uint64_t key;

  const ShapeIndex& index() const;
  bool is_near(Point point, double reach) const;

 private:
  struct LazyIndex {
    std::once_flag once;
    std::optional<ShapeIndex> index;
  };
  std::shared_ptr<LazyIndex> index_ = std::make_shared<LazyIndex>();
};

}  // namespace purnel
