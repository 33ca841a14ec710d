#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "document/design_object.h"
#include "geom/box.h"
#include "geom/winding.h"

namespace purnel {

/// What is already sewn where another object comes to lie.
class Ground {
 public:
  class Layer {
   public:
    explicit Layer(const DesignObject& object);
    const DesignObject& object() const { return *object_; }
    const Box& box() const { return box_; }

    /// Whether an area holds the place. Lines hold none.
    bool holds(Point place);

   private:
    const DesignObject* object_;
    Box box_;
    std::optional<WindingIndex> inside_;  // built when it is first needed
  };

  /// On top of all others. The object has to stay where it is.
  void add(const DesignObject& object) { objects_.push_back(&object); }

  bool is_bare() const { return objects_.empty(); }

  /// What may touch the object, the topmost first. Nothing that was drawn before `first_node`. It is good
  /// until the next call.
  std::vector<Layer*> under(const DesignObject& object, std::uint32_t first_node);

 private:
  std::vector<const DesignObject*> objects_;
  std::vector<Layer> layers_;  // of those that were there at the last question
};

}  // namespace purnel
