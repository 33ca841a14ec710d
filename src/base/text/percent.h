#pragma once

#include <string>
#include <string_view>

namespace purnel {

struct PercentDecoded {
  std::string bytes;
  bool damaged = false;  // a "%" without its two digits is still in it
};

/// The text with a byte for each "%" and its two digits.
PercentDecoded percent_decoded(std::string_view text);

}  // namespace purnel
