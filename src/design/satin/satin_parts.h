#pragma once

#include <vector>

#include "design/satin/satin_part.h"
#include "document/design_object.h"

namespace purnel {

/// Whether the object's lines may be rails: nobody gets them who asked for neither satin nor rails, and the
/// outline of something filled was not drawn as such. Nor was a band that a clip path cuts.
bool may_be_rails(const DesignObject& object);

/// Cuts a satin object into what is sewn one by one. What gives no column at all, such as a line without
/// length, is left out.
std::vector<SatinPart> satin_parts(const DesignObject& object);

/// What columns don't reach of a region, such as a limb at its side. The threads at their edge hide what is
/// narrower than they are thick.
std::vector<Shape> missed_areas(const Shape& region, const Shape& covered);

}  // namespace purnel
