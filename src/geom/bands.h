#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <numeric>
#include <span>
#include <vector>

#include "base/numbers.h"

namespace purnel {

/// Files things by the heights that they cover, so that a search at one height looks at few of them.
/// A `Thing` has the functions `low()` and `high()`.
///
/// What covers many bands is copied into each of them: there are as many bands as keep that within eight
/// copies of a thing on average, half as many as things, and 4096 at most.
template <class Thing>
class Bands {
 public:
  Bands() = default;

  /// `low` and `high` hold all things between them.
  Bands(std::span<const Thing> things, double low, double high) : low_(low) {
    double height = high - low;
    bool is_flat = !(std::isfinite(height) && height > 0);
    count_ = is_flat ? 1 : std::clamp<std::size_t>(things.size() / 2, 1, 4096);
    for (;; count_ /= 2) {
      scale_ = count_ > 1 ? static_cast<double>(count_) / height : 0;
      std::size_t copies = 0;
      for (const Thing& thing : things) copies += band_of(thing.high()) - band_of(thing.low()) + 1;
      if (count_ == 1 || copies <= 8 * things.size()) break;
    }

    starts_.assign(count_ + 1, 0);
    for (const Thing& thing : things) {
      for (std::size_t band = band_of(thing.low()); band <= band_of(thing.high()); ++band)
        ++starts_[band + 1];
    }
    std::partial_sum(starts_.begin(), starts_.end(), starts_.begin());
    copies_.resize(starts_.back());
    std::vector<std::uint32_t> next(starts_.begin(), starts_.end() - 1);
    for (const Thing& thing : things) {
      for (std::size_t band = band_of(thing.low()); band <= band_of(thing.high()); ++band) {
        copies_[next[band]++] = thing;
      }
    }
  }

  /// All things that reach this height, among others, in the order in which they were given.
  std::span<const Thing> at(double y) const {
    std::size_t band = band_of(y);
    return {copies_.data() + starts_[band], copies_.data() + starts_[band + 1]};
  }

 private:
  std::size_t band_of(double y) const {
    return std::min(to_count<std::size_t>((y - low_) * scale_), count_ - 1);
  }

  double low_ = 0;
  double scale_ = 0;  // bands per unit of height; 0 with a single band
  std::size_t count_ = 1;
  std::vector<std::uint32_t> starts_ = {0, 0};
  std::vector<Thing> copies_;
};

}  // namespace purnel
