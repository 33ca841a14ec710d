#pragma once

#include <optional>
#include <span>
#include <vector>

#include "base/bytes.h"
#include "params/colour.h"

// INF, the list of thread colours that lies beside an EXP file and tells the machine what to show. Numbers
// are big-endian:
//
//   u32 1, u32 8, u32 size of all that follows, u32 count of colours, and for each colour
//     u16 size of this record, u16 its place from 0, red, green, blue, u16 its place from 1,
//     and two texts that end in 0: "Color 1", "Unknown"

namespace purnel {

Bytes write_inf(std::span<const Rgb> colors);

/// The colours of an INF that `write_inf` made; none for any other.
std::optional<std::vector<Rgb>> read_own_inf(ByteView bytes);

/// Only such a file may be replaced.
inline bool is_own_inf(ByteView bytes) {
  return read_own_inf(bytes).has_value();
}

}  // namespace purnel
