#pragma once

#include <vector>

#include "geom/point.h"

namespace purnel {

/// Takes the folds out of a rail that was laid beside a path, `apart` from it, with one point for each of its
/// points. A ring's last point repeats its first.
///
/// On the inner side of a corner, and of a bend too tight for the rail, such a rail runs on past the place
/// where its two sides meet, turns back and passes it again. All rungs to that stretch would cross in one
/// spot. Its points move to the meeting place, so that the rungs fan out from there. A fold whose sides don't
/// meet within four times `apart`, as in a hairpin, stays: its rungs would be longer than any satin stitch.
/// So does one that spans more than half a ring.
///
/// Tells of each point whether it moved.
std::vector<char> close_folds(const Polyline& path, bool is_ring, double apart, Polyline& rail);

}  // namespace purnel
