#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "design/objects/object_analysis.h"
#include "design/plan_settings.h"
#include "design/travel/nearby/shape_index.h"
#include "document/design_object.h"

namespace purnel {

/// What came of stitching an object, as far as others have to know.
struct StitchedObject {
  bool has_stitches = false;
  std::shared_ptr<const ObjectAnalysis> analysis;  // of a satin object
};

/// What the stitches of every object of a design cover. Only read once it is built, from any thread.
class SewnOutlines {
 public:
  /// `stitched` has one entry for each object. One without stitches hides nothing.
  SewnOutlines(const std::vector<DesignObject>& objects, const PlanSettings& settings,
               std::vector<StitchedObject> stitched);

  const std::vector<DesignObject>& objects() const { return objects_; }

  /// The box in which an object's stitches can fall.
  const Box& bounds(std::size_t object) const { return bounds_[object]; }

  /// Whether anything of the object is sewn.
  bool has_stitches(std::size_t object) const { return slots_[object].has_stitches; }

  /// Where the object hides what lies under it; null when that is nowhere.
  const KeyedShape* outline(std::size_t object) const;

 private:
  struct SewnOutlineSlot {
    bool has_stitches = false;
    std::optional<KeyedShape> outline;
    Shape rings;  // of a satin object
  };

  void fill(SewnOutlineSlot& slot, std::size_t object, const StitchedObject& stitched) const;

  const std::vector<DesignObject>& objects_;
  const PlanSettings& settings_;
  std::vector<Box> bounds_;
  std::vector<SewnOutlineSlot> slots_;
};

}  // namespace purnel
