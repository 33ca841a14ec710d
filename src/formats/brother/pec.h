#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "base/bytes.h"
#include "formats/machine_design.h"
#include "formats/machine_reading.h"
#include "formats/machine_stitch.h"

// PEC, what Brother machines sew from. A ".pec" file is "#PEC0001" and one block; a ".pes" file holds the
// block behind its own part. Numbers are little-endian unless said otherwise, places in 0.1 mm with y down.
// From the start of the block:
//
//     0    "LA:", the name in 16 characters, a carriage return, 12 blanks, FF 00
//    34    the pictures' bytes a row (6) and rows (38), 12 blanks
//    48    count of threads less one, a byte for each with its number in `pec_thread_table`, blanks up to 512
//   512    u16 0, u24 from 512 to the pictures, 31 FF F0, u16 width, u16 height, u16 480, u16 432
//   528    two words, big-endian: a jump from the design's left upper corner to (0, 0). Some programs
//          leave them out, and nothing tells but that they don't fit
//   532    the stitches, then the pictures
//
// A stitch is two steps, dx and dy. A step from -63 to 62 is one byte with the highest bit clear; any other
// is a big-endian word: 0x8000, 0x1000 for a jump, 0x2000 for a jump after a trim, and 12 signed bits. FE B0
// and one more byte, 2 and 1 in turn, change the thread; FF ends the design.
//
// The pictures are 48 × 38 pixels of one bit, the lowest bit leftmost: the whole design, then each thread's
// part. In newer PES files a table follows them: 128 bytes that repeat the count and the thread numbers, 144
// bytes for each block, then its red, green and blue. Two threads may share a number, so only this tells them
// apart.

namespace purnel {

/// `colors` are those of the blocks between the changes of thread. Throws an `Error` when there are more
/// than the format can count.
Bytes write_pec(std::string_view name, std::span<const MachineStitch> stitches, std::span<const Rgb> colors);

void pec_block(ByteWriter& file, std::string_view name, std::span<const MachineStitch> stitches,
               std::span<const Rgb> colors);

MachineDesign read_pec(ByteView bytes);

/// The block at `offset`. `threads` are what a PES file knows about them; empty when it doesn't. Throws an
/// `Error` when the block's thread numbers are beyond the file.
MachineDesign read_pec_block(ByteView bytes, std::size_t offset, std::span<const FileThread> threads);

/// `match_threads` with `pec_thread_table`.
std::vector<std::size_t> choose_pec_threads(std::span<const Rgb> colors);

/// Appends the pictures that the machine shows, each in a frame with round corners.
void push_pec_pictures(ByteWriter& file, std::span<const MachineStitch> stitches,
                       const MachineExtents& extents);

}  // namespace purnel
