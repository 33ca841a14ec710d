#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "design/objects/object_stitches.h"

namespace purnel {

/// About how many steps, of ten nanoseconds, it can take to try out one order of an object's columns: every
/// gap may need a grid of its own. 0 for an object that has no columns to put in order.
double effort_of_one_trial(const ObjectStitches& stitches);

/// How many attempts the search may make for each object of a design, given the effort of one trial of each.
///
/// That is 50 but for designs of thousands of large columns, where trying out orders would take minutes.
/// There all get fewer, and those for which not even one is left are sewn nearest piece first.
std::vector<std::size_t> attempts_allowed(std::span<const double> efforts);

/// How many steps for each piece the search for the order of fills may take: 5 in designs of up to a thousand
/// pieces, none in those of more than five thousand.
std::size_t fill_steps_per_piece(std::size_t pieces);

}  // namespace purnel
