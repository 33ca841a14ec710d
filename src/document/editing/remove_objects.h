#pragma once

#include <cstddef>
#include <vector>

#include "document/document.h"

namespace purnel {

/// Takes objects out of the design.
///
/// An element that gives no other object goes from the text; of one that does, the stroke is switched off
/// in its style. Where neither can be done, or markers or text hang on the element, `removed_parts` keeps the
/// object away from now on. The other objects stay as they are, changes that were not written back included.
///
/// Throws an `Error` when there is no object with such an index; nothing has changed then.
void remove_objects(Document& document, std::vector<std::size_t> indices);

}  // namespace purnel
