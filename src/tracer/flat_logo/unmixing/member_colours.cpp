#include "tracer/flat_logo/unmixing/member_colours.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"
#include "tracer/flat_logo/unmixing/mixtures.h"

namespace purnel {

namespace {

/// Bins are twice as wide as the noise: what is near a colour lies in at most two of them along each channel.
std::array<int, 4> bin_of(LogoColour colour) {
  auto place = [](double value) { return to_count<int>(std::floor(value / (2 * colour_noise))); };
  return {place(colour.r), place(colour.g), place(colour.b), place(colour.a)};
}

LogoColour lower_of(LogoColour x, LogoColour y) {
  return {std::min(x.r, y.r), std::min(x.g, y.g), std::min(x.b, y.b), std::min(x.a, y.a)};
}

LogoColour higher_of(LogoColour x, LogoColour y) {
  return {std::max(x.r, y.r), std::max(x.g, y.g), std::max(x.b, y.b), std::max(x.a, y.a)};
}

}  // namespace

MemberColours::MemberColours(std::span<const LogoPixel> shades) {
  for (LogoPixel shade : shades) {
    const LogoColour colour = shade.colour();
    Bin& bin = bins_.try_emplace(bin_of(colour), Bin{{}, colour, colour}).first->second;
    bin.shades.push_back(shade);
    bin.low = lower_of(bin.low, colour);
    bin.high = higher_of(bin.high, colour);
  }
}

bool MemberColours::contains_near(LogoColour colour) const {
  if (empty()) return false;
  const LogoColour reach = {colour_noise, colour_noise, colour_noise, colour_noise};
  // Bins are sorted by red, then green: those within reach lie between these two.
  const auto end = bins_.upper_bound(bin_of(colour + reach));
  return std::any_of(bins_.lower_bound(bin_of(colour - reach)), end, [&](const auto& entry) {
    const Bin& bin = entry.second;
    return is_same_colour(colour, higher_of(bin.low, lower_of(colour, bin.high))) &&
           std::ranges::any_of(bin.shades,
                               [&](LogoPixel shade) { return is_same_colour(colour, shade.colour()); });
  });
}

}  // namespace purnel
