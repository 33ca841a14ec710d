#pragma once

#include "params/colour.h"
#include "support/commands.h"

namespace purnel {

/// Two threads with a jump and two stitches each, small enough to write its files by hand: it reaches from
/// (−20, −20) to (80, 21).
inline const std::vector<MachineStitch> tiny_design = commands(
    "J(-20,10) S(-20,10) S(10,-20) T(10,-20) C(10,-20) J(80,-20) S(80,-20) S(80,21) T(80,21) E(80,21)");
inline const std::vector<Rgb> tiny_colors{{0xff, 0, 0}, {0, 0, 0}};

}  // namespace purnel
