#pragma once

#include <cstddef>
#include <vector>

#include "document/document.h"
#include "geom/transform.h"

namespace purnel {

/// Brings along what no transform in the text moves: stitches placed by hand, guide lines and drawn thread
/// routes are measured in the design's frame, not in their element's.
///
/// `places` are those of the placed objects, `own` the same objects as their drawing gives them. `to_host`
/// leads from the frame that the drawing has as a design of its own to that of the document, without a turn.
void move_with_frame(Document& document, const std::vector<std::size_t>& places,
                     const std::vector<DesignObject>& own, const Transform& to_host);

}  // namespace purnel
