#pragma once

#include <span>

#include "document/design_object.h"
#include "svg/tree.h"

namespace purnel {

/// Of which of a tree's objects would a clip path or a mask take more than a thread's width? Null when of
/// none. `objects` are in the order of their nodes, and lie where they do on the page.
///
/// It has a small budget of its own. What is too intricate for that is taken to be cut.
const DesignObject* first_clipped(const SvgTree& tree, std::span<const DesignObject* const> objects);

}  // namespace purnel
