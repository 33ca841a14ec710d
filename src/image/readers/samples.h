#pragma once

#include <cstddef>
#include <cstdint>

namespace purnel {

/// Number `index` of a row of numbers of `bits` bits each, packed from the high end of each byte.
inline std::uint32_t packed_sample(const std::uint8_t* row, std::size_t index, unsigned bits) {
  const std::size_t first = index * bits, end = first + bits;
  std::uint64_t window = 0;
  for (std::size_t byte = first / 8; byte * 8 < end; ++byte) window = window << 8 | row[byte];
  return static_cast<std::uint32_t>(window >> (7 - (end + 7) % 8) & ((std::uint64_t{1} << bits) - 1));
}

/// A channel that goes from 0 to `full` as the nearest one that goes to 255.
inline std::uint8_t scaled_to_byte(std::uint32_t value, std::uint32_t full) {
  if (full == 255) return static_cast<std::uint8_t>(value);
  return static_cast<std::uint8_t>((std::uint64_t{value} * 255 + full / 2) / full);
}

}  // namespace purnel
