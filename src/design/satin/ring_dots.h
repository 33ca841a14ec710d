#pragma once

#include "document/design_object.h"

namespace purnel {

/// Many icons draw their dots as rings so small that the pen leaves no hole. Satin that goes round such a
/// ring piles up in its middle; as a `LineDot` it is sewn from one side to the other. Two of them are no
/// rails, so they have to be marked before anybody looks for those.
bool has_ring_dots(const DesignObject& object);
void mark_ring_dots(DesignObject& object);

}  // namespace purnel
