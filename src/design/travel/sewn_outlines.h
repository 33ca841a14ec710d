#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "design/objects/object_analysis.h"
#include "design/plan_settings.h"
#include "design/travel/route_grid.h"
#include "document/design_object.h"
#include "geom/winding.h"

namespace purnel {

/// Equal shapes have equal keys.
std::uint64_t shape_key(std::span<const Ring> rings, FillRule rule);

/// A shape whose rings belong to somebody else, and its key.
struct KeyedShape {
  ShapeView shape;
  std::uint64_t key = 0;
};

/// What the stitches of every object of a design will cover, worked out when it is first asked for.
class SewnOutlines {
 public:
  /// `analyses` has one entry for each object; those that the stitching left empty are made here when
  /// they are needed.
  SewnOutlines(const std::vector<DesignObject>& objects, const PlanSettings& settings,
               std::vector<std::shared_ptr<const ObjectAnalysis>> analyses);

  const std::vector<DesignObject>& objects() const { return objects_; }

  /// No stitches came of this object, so nothing can hide under it.
  void leave_out(std::size_t object) { slots_[object] = {.known = true}; }

  /// The box in which an object's stitches can fall.
  const Box& bounds(std::size_t object) const { return bounds_[object]; }

  /// Null for an object whose geometry doesn't tell what it covers.
  const KeyedShape* outline(std::size_t object);
  const WindingIndex* index(std::size_t object);

  /// Whether the object is sewn so densely that it hides thread under it.
  bool hides_thread(std::size_t object) const { return hides_thread(objects_[object]); }
  bool hides_thread(const DesignObject& object) const;

  /// Rows close enough together, and equally close everywhere.
  bool is_dense(const Params& params) const;

  std::shared_ptr<const ObjectAnalysis> analysis(std::size_t object);

 private:
  struct Slot {
    bool known = false;
    std::optional<KeyedShape> outline = {};
    Shape rings = {};  // of a satin object
    std::optional<WindingIndex> index = {};
  };

  const std::vector<DesignObject>& objects_;
  const PlanSettings& settings_;
  std::vector<Box> bounds_;
  std::vector<std::shared_ptr<const ObjectAnalysis>> analyses_;
  std::vector<Slot> slots_;
};

}  // namespace purnel
