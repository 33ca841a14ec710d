#pragma once

#include <vector>

#include "document/document.h"

namespace purnel {

// Settings that speak of directions and places, and so have to go along when their object is transformed.

/// The angle of a fill's rows, the side that a mirrored satin line lies on, and the guide line.
void transform_settings(DesignObject& object, const Transform& transform);

/// Stitches placed by hand. Those of an embroidery font are left alone: they follow their element by
/// themselves.
void transform_hand_stitches(const Document& document, DesignObject& object, const Transform& transform);

/// A drawn route of the thread, to whole 0.1 mm.
void transform_route(std::vector<LinePoint>& via, const Transform& transform);

}  // namespace purnel
