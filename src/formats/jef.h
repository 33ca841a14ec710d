#pragma once

#include <span>

#include "base/bytes.h"
#include "formats/machine_design.h"
#include "formats/machine_stitch.h"

// JEF, for Janome and Elna machines: a header with the hoop and thread numbers, then the codes of EXP with
// small differences.

namespace purnel {

/// `colors` are those of the blocks between the changes of thread.
Bytes jef_bytes(std::span<const MachineStitch> stitches, std::span<const Rgb> colors);

MachineDesign read_jef(ByteView bytes);

}  // namespace purnel
