#pragma once

#include <span>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// Which of the areas of a text are no letters, but dots, accents, hyphens and the like: small beside the
/// pen, or covering less than any letter? These are marked. Each is a result of `normalize_shape` or a part
/// of one, and not empty.
std::vector<char> find_letter_dots(std::span<const Shape> areas);

}  // namespace purnel
