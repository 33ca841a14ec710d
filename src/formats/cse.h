#pragma once

#include "base/bytes.h"
#include "formats/machine_design.h"

namespace purnel {

/// Reads a design for machines with a Coloreel unit, which colours one white thread as it sews. The file is a
/// zip of a DST and of XML that says which colour the thread has from which stitch on; each colour becomes a
/// block. Throws an `Error` when there are no stitches to be had.
MachineDesign read_cse(ByteView bytes);

}  // namespace purnel
