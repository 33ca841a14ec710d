#pragma once

#include <span>
#include <string_view>

#include "base/bytes.h"
#include "formats/machine_design.h"
#include "formats/machine_reading.h"
#include "formats/machine_stitch.h"

// PEC, what Brother machines sew from: a label, thread numbers, the stitches and small pictures of them. A
// ".pec" file is eight bytes and one such block; a ".pes" file holds the block behind its own part.

namespace purnel {

/// `colors` are those of the blocks between the changes of thread. Throws an `Error` when there are more
/// than the format can count.
Bytes pec_bytes(std::string_view name, std::span<const MachineStitch> stitches, std::span<const Rgb> colors);

void push_pec_block(ByteWriter& file, std::string_view name, std::span<const MachineStitch> stitches,
                    std::span<const Rgb> colors);

MachineDesign read_pec(ByteView bytes);

/// The block at `offset`. `threads` are what a PES file knows about them; empty when it doesn't. Throws an
/// `Error` when the block's thread numbers are beyond the file.
MachineDesign read_pec_block(ByteView bytes, std::size_t offset, std::span<const FileThread> threads);

/// The number of the thread that looks most like this colour; never 0, which stands for none.
std::size_t nearest_pec_thread(Rgb color);

/// Appends the pictures that the machine shows: the whole design, then each thread's part. They have one
/// bit a pixel, in a frame with round corners.
void push_pec_pictures(ByteWriter& file, std::span<const MachineStitch> stitches);

}  // namespace purnel
