#pragma once

#include <span>

#include "base/bytes.h"
#include "formats/machine_design.h"
#include "formats/machine_stitch.h"

// VP3, for Husqvarna Viking and PFAFF machines: sections within sections, each led by its length, with one
// section for every thread.

namespace purnel {

/// `colors` are those of the blocks between the changes of thread.
Bytes vp3_bytes(std::span<const MachineStitch> stitches, std::span<const Rgb> colors);

/// Throws an `Error` when not even the first thread's section can be read.
MachineDesign read_vp3(ByteView bytes);

}  // namespace purnel
