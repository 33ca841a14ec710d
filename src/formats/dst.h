#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string_view>

#include "base/bytes.h"
#include "formats/machine_design.h"
#include "formats/machine_stitch.h"

// Tajima DST, the format of commercial machines: 512 bytes of text, then three bytes a command. It knows
// no thread colours and no trims; three jumps that end where they began stand for one.

namespace purnel {

/// Throws an `Error` for a move of more than 121 in x or y.
Bytes dst_bytes(std::string_view name, std::span<const MachineStitch> stitches);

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
