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
/// What covers many bands is copied into each of them. There are half as many bands as things, 4096 at most,
/// and fewer where that would make more than eight copies of a thing on average.
template <class Thing>
class Bands {
 public:
  Bands() = default;

  /// `low` and `high` hold all things between them.
  Bands(std::span<const Thing> things, double low, double high) : low_(low) {
    double height = high - low;
    bool is_flat = !(std::isfinite(height) && height > 0);
    count_ = is_flat ? 1 : std::clamp<std::size_t>(things.size() / 2, 1, 4096);
    struct Range {
      std::uint32_t first, last;
    };
    std::vector<Range> ranges(things.size());
    for (;; count_ /= 2) {
      scale_ = count_ > 1 ? static_cast<double>(count_) / height : 0;
      std::size_t copies = 0;
      for (std::size_t i = 0; i < things.size(); ++i) {
        ranges[i] = {band_of(things[i].low()), band_of(things[i].high())};
        copies += ranges[i].last - ranges[i].first + 1;
      }
      if (count_ == 1 || copies <= 8 * things.size()) break;
    }

    starts_.assign(count_ + 1, 0);
    for (Range range : ranges) {
      for (std::uint32_t band = range.first; band <= range.last; ++band) ++starts_[band + 1];
    }
    std::partial_sum(starts_.begin(), starts_.end(), starts_.begin());
    copies_.resize(starts_.back());
    std::vector<std::uint32_t> next(starts_.begin(), starts_.end() - 1);
    for (std::size_t i = 0; i < things.size(); ++i) {
      for (std::uint32_t band = ranges[i].first; band <= ranges[i].last; ++band) {
        copies_[next[band]++] = things[i];
      }
    }
  }

  /// All things that reach this height, among others, in the order in which they were given.
  std::span<const Thing> at(double y) const {
    std::uint32_t band = band_of(y);
    return {copies_.data() + starts_[band], copies_.data() + starts_[band + 1]};
  }

 private:
  std::uint32_t band_of(double y) const {
    return std::min(to_count<std::uint32_t>((y - low_) * scale_), static_cast<std::uint32_t>(count_ - 1));
  }

  double low_ = 0;
  double scale_ = 0;  // bands per unit of height; 0 with a single band
  std::size_t count_ = 1;
  std::vector<std::uint32_t> starts_ = {0, 0};
  std::vector<Thing> copies_;
};

}  // namespace purnel
