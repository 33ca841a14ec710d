#pragma once

#include <span>

#include "base/bytes.h"
#include "formats/machine_design.h"
#include "formats/machine_stitch.h"

// JEF, for Janome and Elna machines. Numbers are i32, little-endian, and lengths in 0.1 mm:
//
//     0    where the stitches begin
//     4    20
//     8    when it was made, as 14 digits from year to second, and two zeros
//    24    count of threads
//    28    size of the stitches in units of two bytes
//    32    hoop: 0 none, 1 50 × 50 mm, 2 140 × 200, 3 126 × 110, 4 200 × 200
//    36    from the start, which is the hoop's middle, to the left, top, right and bottom
//    52    the room that is left on these sides in a hoop of 110 × 110 mm, then in one of 50 × 50 and
//          twice in one of 140 × 200; -1 where the design doesn't fit
//   116    each thread's number in Janome's table (`janome_thread_table`), then as many times 13
//
// The stitches are those of EXP (formats/exp.h), where 80 02 is a jump. There is no code for a trim: three
// jumps in a row stand for one.

namespace purnel {

/// `colors` are those of the blocks between the changes of thread.
Bytes write_jef(std::span<const MachineStitch> stitches, std::span<const Rgb> colors);

MachineDesign read_jef(ByteView bytes);

}  // namespace purnel
