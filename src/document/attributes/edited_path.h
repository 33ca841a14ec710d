#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "document/design_object.h"
#include "geom/transform.h"

namespace purnel {

// Stitches placed by hand. In a file they stand as "0,0 100,0 t 100,50;stop 20,20 30,20": needle points in
// 0.01 mm from the object's origin, subpaths between ";", the kind of the points that follow as "s", "u"
// or "t", and "stop" at the head of a subpath before which the machine stops.
//
// Each of these gives nothing when no subpath of two points is left, when a point lies beyond 10 m, or
// when there are more than two million.

/// Any fault in the text refuses it as a whole: half of somebody's stitches is worse than none.
std::shared_ptr<const EditedPath> parse_edited_path(std::string_view text);

/// `kinds` and `stops` may be shorter than the rings: what is missing is 0.
std::shared_ptr<const EditedPath> build_edited_path(std::span<const Polyline> rings,
                                                    const std::vector<std::vector<std::uint8_t>>& kinds,
                                                    const std::vector<std::uint8_t>& stops);

/// From needle points in the design's own frame.
std::shared_ptr<const EditedPath> edited_path_from_rings(std::span<const Polyline> rings,
                                                         const std::vector<std::vector<std::uint8_t>>& kinds,
                                                         const std::vector<std::uint8_t>& stops,
                                                         Point origin);

/// The needle points in the design's frame.
std::vector<Polyline> edited_rings_shifted(const EditedPath& path, Point origin);

/// Turned, scaled or mirrored about the object's origin; the shift of the transform has no say.
std::shared_ptr<const EditedPath> edited_path_transformed(const EditedPath& path, const Transform& transform);

}  // namespace purnel
