#pragma once

#include <span>
#include <vector>

#include "document/design_object.h"

namespace purnel {

/// Lines that run out and back over themselves, as a pen does that isn't lifted, with each such stretch as a
/// line of its own: sewn along the whole way, it would lie there twice. Stretches shorter than the lines are
/// wide stay as they are.
std::vector<LinePath> without_retraced_stretches(std::span<const LinePath> lines, double width);

}  // namespace purnel
