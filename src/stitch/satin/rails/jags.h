#pragma once

#include "document/design_object.h"

namespace purnel {

/// The way of a broad pen without jags far smaller than the pen: steps of whole pixels, a trembling hand, the
/// errors of a satellite. Each would get a fan of stitches of its own, all on one spot.
///
/// A jag is where the line turns one way and back, or right round, within half its width. It stays where it
/// shows: with sharp corners unless thread is too thick for them, with others where the notch beside it is
/// deeper than a thread. Corners stay, and so do ends, the place where a ring begins, and whatever lies
/// farther from a jag than the line is wide.
///
/// What is left of a scribble on one spot is a dot.
LinePath without_jags(const LinePath& line, double width);

}  // namespace purnel
