#pragma once

#include <cstddef>
#include <optional>
#include <utility>
#include <vector>

#include "document/attributes/corner_data.h"
#include "document/document.h"

namespace purnel {

/// A new outline for an object, in the design's frame.
struct PathEdit {
  BezierPath path;
  std::size_t index = 0;
  std::optional<CornerData> corners;  // that `path` was rounded from; their frame has no say
};

/// Gives objects new outlines. Their elements become `path`s with all their other attributes, and lettering
/// is turned into outlines first. Of several edits for one element the first counts.
///
/// Throws an `Error` for an empty outline, an index without an object, and an element that can't be
/// rewritten. No outline has changed then, but lettering may have been turned.
void shape_to_path(Document& document, const std::vector<PathEdit>& edits);

/// The edit that rounds these corners; when no radius is above 0, the one that leaves a plain path.
PathEdit corner_edit(std::size_t index, const CornerData& corners);

// Short forms of `shape_to_path`:
void set_corner_path(Document& document, std::size_t index, const CornerData& corners);
void set_plain_path(Document& document, std::size_t index, BezierPath path);
void set_plain_paths(Document& document, std::vector<std::pair<std::size_t, BezierPath>> paths);

}  // namespace purnel
