#pragma once

#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

#include "document/design_object.h"
#include "geom/box.h"
#include "geom/segment_index.h"
#include "geom/winding.h"

namespace purnel {

/// What is already sewn where another object comes to lie.
class Ground {
 public:
  class Layer {
   public:
    explicit Layer(const DesignObject& object, double opacity = 1);
    const DesignObject& object() const { return *object_; }
    double opacity() const { return opacity_; }
    const Box& box() const { return box_; }

    /// Whether the place lies on the object: in an area, or on a line as wide as it is drawn.
    bool holds(Point place);

   private:
    const DesignObject* object_;
    double opacity_;
    Box box_;
    std::optional<WindingIndex> inside_;  // of an area, built when it is first needed
    std::optional<SegmentIndex> lines_;   // of lines, likewise
  };

  /// On top of all others. The object has to stay where it is. `opacity` is what the drawing gives it.
  void add(const DesignObject& object, double opacity) { objects_.emplace_back(&object, opacity); }

  /// What may touch the object, the topmost first. Nothing that was drawn before `first_node`. It is good
  /// until the next call.
  std::vector<Layer*> under(const DesignObject& object, std::uint32_t first_node);

 private:
  std::vector<std::pair<const DesignObject*, double>> objects_;
  std::vector<Layer> layers_;  // of those that were there at the last question
};

}  // namespace purnel
