#pragma once

#include <cstdint>
#include <limits>
#include <vector>

#include "tracer/flat_logo/logo_picture.h"

namespace purnel {

/// Numbers colours in the order in which they first turn up, so that work is done once a colour and not once
/// a cell. Colours that differ in one bit are different.
class DistinctColours {
 public:
  static constexpr std::uint32_t none = std::numeric_limits<std::uint32_t>::max();

  /// The colour's number, a new one if need be.
  std::uint32_t add(LogoPixel colour) {
    std::uint32_t& number = slots_[slot_of(colour)];
    if (number != none) return number;
    const std::uint32_t added = number = static_cast<std::uint32_t>(colours_.size());
    colours_.push_back(colour);
    if (2 * colours_.size() > slots_.size()) grow();
    return added;
  }

  /// The colour's number, or `none`.
  std::uint32_t find(LogoPixel colour) const { return slots_[slot_of(colour)]; }

  const std::vector<LogoPixel>& colours() const { return colours_; }

 private:
  /// Where the colour's number stands, or would.
  std::size_t slot_of(LogoPixel colour) const {
    const auto [low, high] = colour.bits();
    const std::uint64_t hash = ((low ^ (low >> 29)) * 0x9e3779b97f4a7c15 ^ high) * 0xbf58476d1ce4e5b9;
    const std::size_t last = slots_.size() - 1;
    std::size_t slot = (hash >> 40) & last;
    while (slots_[slot] != none && colours_[slots_[slot]] != colour) slot = (slot + 1) & last;
    return slot;
  }

  void grow() {
    slots_.assign(4 * slots_.size(), none);
    for (std::uint32_t number = 0; number < colours_.size(); ++number)
      slots_[slot_of(colours_[number])] = number;
  }

  std::vector<LogoPixel> colours_;
  std::vector<std::uint32_t> slots_ = std::vector<std::uint32_t>(256, none);  // a power of two
};

}  // namespace purnel
