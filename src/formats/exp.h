#pragma once

#include <span>

#include "base/bytes.h"
#include "formats/machine_design.h"
#include "formats/machine_reading.h"
#include "formats/machine_stitch.h"

// EXP, for BERNINA and Melco machines: nothing but stitches of two bytes, dx and dy with y up, and codes of
// four that begin with 0x80. The colours go into an INF file beside it (formats/inf.h).

namespace purnel {

Bytes exp_bytes(std::span<const MachineStitch> stitches);

MachineDesign read_exp(ByteView bytes);

/// JEF files hold the same codes with small differences.
enum class ExpDialect { Exp, Jef };

/// Walks through the codes up to the end mark or the first one that is unknown, which gives a warning.
/// Returns whether there was an end mark.
bool read_exp_codes(ByteView bytes, ExpDialect dialect, MachineReading& reading);

}  // namespace purnel
