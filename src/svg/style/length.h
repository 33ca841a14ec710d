#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

namespace purnel {

/// A length as SVG writes it. Absolute units are pixels already, 96 to the inch; the others wait for what
/// they are measured by.
struct SvgLength {
  enum class Unit : std::uint8_t { Pixels, Percent, FontSize };
  double value = 0;
  Unit unit = Unit::Pixels;

  /// `whole` is what 100 % stands for.
  double pixels(double whole, double font_size) const {
    if (unit == Unit::Percent) return value / 100 * whole;
    return unit == Unit::FontSize ? value * font_size : value;
  }
};

/// The whole text as one length: a number with or without one of the units px, in, cm, mm, q, pt, pc, em,
/// ex, rem and %, in any case, with white space around it.
std::optional<SvgLength> parse_length(std::string_view text);

}  // namespace purnel
