#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <span>
#include <vector>

#include "tracer/flat_logo/logo_picture.h"

namespace purnel {

/// The shades in which the areas of one palette colour really are painted, for the question "is this one of
/// them?". Built once, then only read, from any number of threads.
class MemberColours {
 public:
  explicit MemberColours(std::span<const LogoPixel> shades = {});

  bool empty() const { return bins_.empty(); }

  /// Whether some shade is the same colour but for noise.
  bool contains_near(LogoColour colour) const;

 private:
  struct Bin {
    std::vector<LogoPixel> shades;
    LogoColour low, high;  // of each channel
  };

  std::map<std::array<int, 4>, Bin> bins_;
};

}  // namespace purnel
