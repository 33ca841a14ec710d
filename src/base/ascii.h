#pragma once

#include <concepts>

namespace purnel {

/// For a byte or a character; no locale has a say.
constexpr bool is_ascii_letter_or_digit(std::integral auto c) {
  return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9');
}

}  // namespace purnel
