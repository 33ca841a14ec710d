#pragma once

// Which small rings belong to a logo, and which are noise?

#include <vector>

#include "tracer/flat_logo/regions/coverage.h"
#include "tracer/flat_logo/regions/zero_lines.h"

namespace purnel {

/// Of the rings of each layer, drops those under `least_area`, but for dots, and for what belongs to small
/// letters: hyphens and accents beside them, and the eyes of an "e" or "a". Throws `NotFlatLogo` for glitter.
void drop_specks(std::vector<std::vector<ZeroLine>>& rings, const LogoCoverage& coverage, double least_area);

}  // namespace purnel
