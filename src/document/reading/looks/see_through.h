#pragma once

#include <span>

#include "document/design_object.h"
#include "svg/tree.h"

namespace purnel {

/// Which of a tree's objects is mostly see-through? Null when none is. With a gradient a third of the object
/// is enough: a sheen that fades to nothing is sewn as a solid patch.
const DesignObject* first_see_through(const SvgTree& tree, std::span<const DesignObject* const> objects);

}  // namespace purnel
