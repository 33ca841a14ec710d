#pragma once

#include <span>
#include <string_view>

#include "base/bytes.h"
#include "formats/machine_design.h"
#include "formats/machine_stitch.h"

// PES, for Brother and Baby Lock machines: a part for editing programs, then the PEC block that machines sew.

namespace purnel {

/// `colors` are those of the blocks between the changes of thread. Throws an `Error` when there are more
/// than the PEC block can count.
Bytes pes_bytes(std::string_view name, std::span<const MachineStitch> stitches, std::span<const Rgb> colors);

/// Reads the PEC block, with the threads that newer versions name in their header.
MachineDesign read_pes(ByteView bytes);

}  // namespace purnel
