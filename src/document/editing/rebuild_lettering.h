#pragma once

#include "document/document.h"

namespace purnel {

/// Lays out again every lettering that lives only in the id of a `text`, as it comes back from a drawing
/// program. It keeps its settings, its place in the sewing order, the middle of its box, its angle, and is
/// mirrored if it was; all else is as the id says.
///
/// A lettering that can't be drawn stays the text that it was.
void rebuild_lettering(Document& document);

}  // namespace purnel
