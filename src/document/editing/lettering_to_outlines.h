#pragma once

#include <cstddef>
#include <vector>

#include "document/document.h"

namespace purnel {

/// Puts a plain filled `path` in the place of a lettering, with its outlines, settings, colour and stitches,
/// and gives the new object's index. Options and letters travel along in its id.
///
/// Throws an `Error` when the object is no lettering, or one of single lines; nothing has changed then.
std::size_t lettering_to_outlines(Document& document, std::size_t index);

/// The same for every lettering among these objects. Gives the indices that they all have afterwards; when
/// there was lettering, without those that name no object.
std::vector<std::size_t> outline_lettering_targets(Document& document,
                                                   const std::vector<std::size_t>& indices);

/// Closed and with straight sides; rings of under three points are left out.
BezierPath rings_to_subpaths(const Shape& rings);

}  // namespace purnel
