#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "design/order/covering/covers.h"
#include "document/design_object.h"

// Lines of which nobody would see anything, so that they'd only make a hard lump.

namespace purnel {

/// Whether a line is one that nobody would miss. A named stitch may be wanted under others, to hold them up.
bool may_go_unseen(const DesignObject& object);

/// A few points of a line. One that shows does so in one of them, mostly.
std::vector<Point> some_points(const DesignObject& line);

/// Whether less than 0.1 mm of what is left to see shows anywhere.
bool hardly_shows(std::span<const Ring> left_to_see);

/// Whether a fill is wide enough to hide what lies below it. A thinner one may stay bare in places, and then
/// its outline is all that there is of it.
bool is_surely_sewn(const ObjectOutline& fill);

/// Whether these covers hide the line.
bool is_hidden(const DesignObject& line, std::span<const Cover* const> above);

/// Whether a line sewn later hides this one because it runs the same way in the same stitch and is no
/// thinner.
bool lies_under_equal(const DesignObject& line, const DesignObject& later);

/// Running stitch hides nothing but another one that runs the same way.
std::vector<std::size_t> lines_under_equal_runs(const std::vector<DesignObject>& objects,
                                                std::span<const std::size_t> order,
                                                const std::vector<bool>& left_out);

/// Whether it is the outline of a filled element and thinner than 0.05 mm. Alone, such a line is sewn.
bool is_hairline_on_fill(const DesignObject& object);

/// Those of them that nobody would miss: their fill is wide enough to be sewn, and nothing near by has their
/// colour. Many a cartoon shows a dark shape between its fills as contours, too narrow to be sewn without
/// them.
std::vector<std::size_t> hairlines_on_fills(const std::vector<DesignObject>& objects);

}  // namespace purnel
