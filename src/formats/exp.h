#pragma once

#include <span>

#include "base/bytes.h"
#include "formats/machine_design.h"
#include "formats/machine_reading.h"
#include "formats/machine_stitch.h"

// EXP, for BERNINA and Melco machines: nothing but stitches of two signed bytes, dx and dy in 0.1 mm with y
// up, and codes that begin with 0x80:
//
//   80 01 dx dy    changes the thread, then jumps
//   80 02 dx dy    a stitch; in JEF files a jump
//   80 04 dx dy    a jump
//   80 80 07 00    a trim
//   80 10          the end, which EXP files needn't have
//
// The colours go into an INF file beside it (formats/inf.h).

namespace purnel {

Bytes write_exp(std::span<const MachineStitch> stitches);

/// `inf` is the file beside it. Its colours count if Purnel wrote it and there is one for each thread.
MachineDesign read_exp(ByteView bytes, ByteView inf = {});

/// JEF files hold the same codes with small differences.
enum class ExpDialect { Exp, Jef };

/// Walks through the codes up to the end mark or the first one that is unknown, which gives a warning.
/// Returns whether there was an end mark.
bool decode_exp_stitches(ByteView bytes, ExpDialect dialect, MachineReadState& reading);

}  // namespace purnel
