#pragma once

#include <span>
#include <string_view>

#include "base/bytes.h"
#include "formats/machine_design.h"
#include "formats/machine_stitch.h"

// PES, for Brother and Baby Lock machines: a part for editing programs, then the PEC block that machines sew
// (formats/brother/pec.h). Numbers are little-endian:
//
//     0    "#PES" and the version as four digits
//     8    u32 where the PEC block begins
//    12    the part for editing programs
//
// That part, as version 0001 has it and Purnel writes it:
//
//   u16 1, u16 1, u16 count of designs: 0 or 1. With one follow
//   FF FF 00 00, u16 7, "CEmbOne", 16 zeros,
//     six floats: a matrix that puts the design's middle at (1000, 1000),
//     u16 1, 0, 0, width, height, 8 zeros, u16 count of segments
//   FF FF 00 00, u16 7, "CSewSeg", the segments with 0x8003 between them:
//     u16 0 for stitches or 1 for a jump, u16 thread number as in the PEC block, u16 count of points,
//     for each point i16 x from the design's left and i16 y from its bottom, y down
//   u16 count of stretches of one thread, for each u16 its first segment, from 0, and u16 thread number
//   u16 0, 0
//
// Newer versions name their threads. A text is a byte with its length and the characters. From 16 on stand
// five texts and some bytes of which only the number is known, with a text between two stretches of them:
//
//   0050, 0055, 0056    24, 24         0090    14, 30, 34
//   0060, 0070          36, 24         0100    14, 38, 34
//   0080                38, 26
//
// Then follow three u16 0, u16 count of threads, and for each a text with its code, red, green, blue, five
// bytes, and the texts name, brand and range.

namespace purnel {

/// `colors` are those of the blocks between the changes of thread. Throws an `Error` when there are more
/// than the PEC block can count.
Bytes write_pes(std::string_view name, std::span<const MachineStitch> stitches, std::span<const Rgb> colors);

/// Reads the PEC block, with the threads that newer versions name in their header.
MachineDesign read_pes(ByteView bytes);

}  // namespace purnel
