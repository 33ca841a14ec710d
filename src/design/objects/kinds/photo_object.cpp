#include "design/objects/kinds/photo_object.h"

#include "base/budget.h"
#include "base/error.h"
#include "design/objects/kinds/photo_pictures.h"
#include "design/objects/pattern_settings.h"
#include "stitch/photo/photo_rows.h"

namespace purnel {

ObjectStitches photo_object(const DesignObject& object, const ObjectOutline& outline) {
  ObjectStitches stitches;
  try {
    // A group for each run keeps their order and their direction; none covers another.
    for (Polyline& run : photo_object_rows(prepared_photo(object.photo.value()), outline.rings,
                                           outline.fill_rule, photo_object_settings(object))) {
      stitches.section_ends.push_back(stitches.groups.size());
      stitches.groups.push_back({one_way_piece(std::move(run))});
    }
  } catch (const OverBudget&) {
    throw;
  } catch (const Error& error) {
    stitches.notes.push_back({"This photo isn't sewn: " + error.message() + ".", Outcome::LeftOut});
  }
  return stitches;
}

}  // namespace purnel
