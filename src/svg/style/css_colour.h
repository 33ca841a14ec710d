#pragma once

#include <optional>
#include <string_view>

#include "params/colour.h"

namespace purnel {

struct CssColour {
  Rgb rgb;
  double alpha = 1;
};

/// A colour as drawings write it: by name, "#rgb", "#rgba", "#rrggbb", "#rrggbbaa", rgb(), rgba(), hsl(),
/// hsla() or "transparent". Not `currentColor`: that hangs on where it stands.
std::optional<CssColour> parse_css_colour(std::string_view text);

/// An opacity as a number or in percent.
std::optional<double> parse_opacity(std::string_view text);

}  // namespace purnel
