#include "svg/style/length.h"

#include <array>
#include <cmath>

#include "base/numbers.h"
#include "base/text/unicode.h"

namespace purnel {

namespace {

struct NamedUnit {
  std::string_view name;
  double size;
  SvgLength::Unit unit;
};

constexpr std::array<NamedUnit, 12> units = {{
    {"", 1, SvgLength::Unit::Pixels},
    {"px", 1, SvgLength::Unit::Pixels},
    {"in", 96, SvgLength::Unit::Pixels},
    {"cm", 96 / 2.54, SvgLength::Unit::Pixels},
    {"mm", 96 / 25.4, SvgLength::Unit::Pixels},
    {"q", 96 / 101.6, SvgLength::Unit::Pixels},
    {"pt", 96.0 / 72, SvgLength::Unit::Pixels},
    {"pc", 16, SvgLength::Unit::Pixels},
    {"rem", 16, SvgLength::Unit::Pixels},  // the letters of the web page that the drawing was made for
    {"%", 1, SvgLength::Unit::Percent},
    {"em", 1, SvgLength::Unit::FontSize},
    {"ex", 0.5, SvgLength::Unit::FontSize},  // what CSS takes where a font does not tell
}};

}  // namespace

std::optional<SvgLength> parse_length(std::string_view text) {
  text = trim(text);
  std::optional<double> number = take_number(text);
  if (!number || !std::isfinite(*number) || text.size() > 3) return std::nullopt;
  std::string name = ascii_lower(text);
  for (const NamedUnit& each : units) {
    if (each.name == name) return SvgLength{*number * each.size, each.unit};
  }
  return std::nullopt;
}

}  // namespace purnel
