#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

namespace purnel {

enum class MachineStitchKind : std::uint8_t { Stitch, Jump, Trim, ColorChange, End };

/// One command to an embroidery machine. The place is in whole 0.1 mm, x to the right and y down, and a good
/// metre from (0, 0) at most; a trim, a change of thread and the end stand where the needle is.
///
/// Every writer of a machine file takes a list of these in which no single move is longer than its
/// format can hold (`format_max_step`). The list begins at (0, 0).
struct MachineStitch {
  std::int16_t x = 0;
  std::int16_t y = 0;
  MachineStitchKind kind = MachineStitchKind::Stitch;
  friend bool operator==(const MachineStitch&, const MachineStitch&) = default;
};

/// The space that a list of commands takes up, of whatever kind they are; all 0 for an empty one.
struct MachineExtents {
  int min_x = 0, min_y = 0, max_x = 0, max_y = 0;
  int width() const { return max_x - min_x; }
  int height() const { return max_y - min_y; }
  void include(int x, int y);
};
MachineExtents machine_extents(std::span<const MachineStitch> stitches);

/// The longest single move that files with this extension can hold, in x and in y, in 0.1 mm. None when
/// they hold no such commands.
std::optional<int> format_max_step(std::string_view extension);

}  // namespace purnel
