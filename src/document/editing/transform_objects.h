#pragma once

#include <cstddef>
#include <vector>

#include "document/document.h"

namespace purnel {

/// Moves, turns, scales, mirrors or shears objects by a transform of the design's frame, and brings along the
/// settings that have a direction or a place, stitches placed by hand, rounded corners and the size of
/// lettering. An element's fill and stroke always go together; drawn routes of the thread go along only when
/// the whole design does.
///
/// Indices that name no object are passed over. Throws an `Error` when the objects would be flattened, or
/// when an element of theirs can't be transformed.
void transform_objects(Document& document, const std::vector<std::size_t>& indices,
                       const Transform& transform);

}  // namespace purnel
