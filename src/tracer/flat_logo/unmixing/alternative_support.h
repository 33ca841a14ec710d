#pragma once

// A cell's colour could also be a blend of two other colours: do its neighbours bear that out?
//
// They do when their colours run along the line from the one to the other, as across a soft edge, and the
// colours that the cell was first taken for aren't really met on the way.

#include <cstddef>
#include <span>
#include <vector>

#include "tracer/flat_logo/unmixing/first_reading.h"
#include "tracer/flat_logo/unmixing/member_colours.h"

namespace purnel {

/// Evidence is measured in cells; this far away it is only indirect.
inline constexpr std::size_t out_of_sight = 7;

struct SupportedAlternative {
  Blend blend;
  /// After how many steps both of its colours are clearly there, up to `out_of_sight`.
  std::size_t distance = 0;
};

/// Those of the cell's alternatives that have support, in their order. `members`: of each palette colour.
std::vector<SupportedAlternative> supported_alternatives(const FirstReading& reading,
                                                         std::span<const MemberColours> members,
                                                         std::size_t cell);

}  // namespace purnel
