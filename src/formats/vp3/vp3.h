#pragma once

#include <span>

#include "base/bytes.h"
#include "formats/machine_design.h"
#include "formats/machine_stitch.h"

// VP3, for Husqvarna Viking and PFAFF machines: sections within sections, one for every thread. Numbers are
// big-endian. Places are i32 in 0.001 mm with y up, but the steps of stitches are in 0.1 mm with y down. A
// text is a u16 with its size in bytes and the characters, up to the threads in UTF-16. A section's length is
// a u32 and counts what follows it.
//
//   "%vsm%" 00, the text of the producer, 00 02 00, length of the rest, a text
//   the design's right, top, left and bottom,
//     u32 count of commands, 00, u8 count of threads, 0C 00 01 00 03 00
//   length of the design: its middle, three zeros, left, right, bottom, top, width and height, a text,
//     "dd", u32 4096, 0, 0, 4096, "xxPP", 01 00, the text of the producer, u16 count of threads
//   for each thread 00 05 00 and the length of its section:
//     where it starts, from the middle
//     u8 count of colours, 00, for each red, green, blue and three bytes, 05 28
//     the texts code, name and brand
//     from its start to its end, 00 01 00, length of the stitches with the three bytes before them: 0A F6 00
//     the stitches, 00
//
// A stitch is two signed bytes, dx and dy. 80 01, i16 dx, i16 dy, 80 02 is a longer one; 80 03 is a trim.
// There is no jump: the first stitch of a thread and after a trim goes the whole way without sewing, and so
// does a long one that stands alone or is beyond 255.

namespace purnel {

/// `colors` are those of the blocks between the changes of thread.
Bytes write_vp3(std::span<const MachineStitch> stitches, std::span<const Rgb> colors);

/// Throws an `Error` when not even the first thread's section can be read.
MachineDesign read_vp3(ByteView bytes);

}  // namespace purnel
