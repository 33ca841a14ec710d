#pragma once

#include <vector>

#include "geom/point.h"

namespace purnel {

/// Takes the folds out of a rail that was laid beside a path, `to_left` of it or, below zero, to its right,
/// with one point for each of its points. A ring's last point repeats its first.
///
/// On the inner side of a corner, and of a bend too tight for the rail, such a rail runs on past the place
/// where its two sides meet, turns back and passes it again. All rungs to that stretch would cross in one
/// spot. Its points move to the meeting place, so that the rungs fan out from there. A fold whose sides don't
/// meet within four times that distance, as in a hairpin, stays: its rungs would be longer than any satin
/// stitch. So does one that spans more than half a ring, and the way round the outside of a loop, which
/// crosses itself too.
///
/// Tells of each point whether it moved.
std::vector<char> close_folds(const Polyline& path, bool is_ring, double to_left, Polyline& rail);

}  // namespace purnel
