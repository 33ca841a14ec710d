#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string_view>

#include "base/bytes.h"
#include "formats/machine_design.h"
#include "formats/machine_stitch.h"

// Tajima DST, the format of commercial machines: 512 bytes of text, then three bytes a command. Places are in
// 0.1 mm with y up.
//
// The text is lines that end in a carriage return, then 0x1A, filled up with blanks:
//
//   LA:name, 16 characters    ST:commands, 7 digits       CO:changes of thread, 3 digits
//   +X: -X: +Y: -Y:           its reach from the first place: right, left, down and up, 5 digits each
//   AX: AY:                   from the first place to the last one, a sign and 5 digits
//   MX: MY: PD:               of designs in several files; always "+    0", "+    0" and "******"
//   TC:#rrggbb,name           a thread, in their order. Some programs add these; Purnel only reads them
//
// A command moves by the sum of what its bits stand for, 121 at most:
//
//   bit       7       6       5       4       3       2       1       0
//   byte 0    y +1    y -1    y +9    y -9    x -9    x +9    x -1    x +1
//   byte 1    y +3    y -3    y +27   y -27   x -27   x +27   x -3    x +3
//   byte 2    jump    stop    y +81   y -81   x -81   x +81   1       1
//
// Jump and stop together change the thread, and with both y bits of byte 2 as well (0xF3) the design ends.
// There is no code for a trim: three jumps that end where they began stand for one.
// A stitch makes its hole after its move, and a jump makes none. So the first stitch after a jump is still
// part of the way there, and many programs write it so; in EXP and JEF files too.

namespace purnel {

/// Throws an `Error` for a move of more than 121 in x or y.
Bytes write_dst(std::string_view name, std::span<const MachineStitch> stitches);

/// Which stitch a colour is asked for.
struct DstStitchNumber {
  std::size_t thread = 0;     // changes of thread before it
  std::size_t of_design = 0;  // among all commands, from 0
  std::size_t of_thread = 0;  // among those since the last change of thread, from 0
};
using DstColors = std::function<std::optional<Rgb>(const DstStitchNumber&)>;

/// Throws an `Error` when there is no whole header. `colors` is for files that say elsewhere which colour
/// each stitch has.
MachineDesign read_dst(ByteView bytes, const DstColors& colors = nullptr);

}  // namespace purnel
