#pragma once

#include <cstddef>

#include "document/document.h"

namespace purnel {

/// Lays out a lettering whose element was scaled at the size that it now has, so that its options tell the
/// truth again.
///
/// Left alone are other objects, lettering on a guide or with stitches placed by hand, and lettering that is
/// sheared, or scaled beyond what its options can say.
void fold_scale_into_lettering(Document& document, std::size_t index);

}  // namespace purnel
