#include "commands/arguments/placement.h"

#include "base/error.h"
#include "base/numbers.h"
#include "base/text/unicode.h"
#include "commands/arguments/values.h"

namespace purnel {

void read_value(std::string_view text, HoopSize& hoop) {
  require_text(text);
  std::optional<HoopSize> size = parse_hoop_size(text);
  if (!size) {
    if (std::optional<double> side = parse_number(text)) {
      std::string square = plain_number_text(*side);
      size = parse_hoop_size(square + "x" + square);
    }
  }
  if (!size) throw Error(hoop_size_advice);
  hoop = *size;
}

void read_value(std::string_view text, Placement& placement) {
  require_text(text);
  placement.file = text;
  std::size_t at = text.rfind('@');
  if (at == std::string_view::npos) return;
  std::string_view offset = text.substr(at + 1);
  std::size_t comma = offset.find(',');
  if (comma == std::string_view::npos) return;
  std::optional<double> x = parse_finite(trim(offset.substr(0, comma)));
  std::optional<double> y = parse_finite(trim(offset.substr(comma + 1)));
  if (!x || !y) return;
  placement.file = text.substr(0, at);
  placement.offset = Point{*x, *y};
}

}  // namespace purnel
