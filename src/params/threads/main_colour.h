#pragma once

#include <span>

#include "params/colour.h"

namespace purnel {

/// Which one thread shows best what has many colours, such as a gradient? `colours` are those of places
/// spread evenly over it, one or more.
///
/// It is one of them: the one that most of it is like, not the mud between two far ends. Their order doesn't
/// matter, so that a mirrored gradient has the same.
Rgb main_colour(std::span<const Rgb> colours);

}  // namespace purnel
