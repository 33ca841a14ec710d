#pragma once

#include <string>
#include <string_view>

namespace purnel {

constexpr bool is_control(char32_t c) {
  return c < 0x20 || (c >= 0x7F && c <= 0x9F);
}

/// Text from a machine, a drive or a file as it may be shown: control characters, which could steer the
/// terminal, give "?", and what is no UTF-8 gives U+FFFD.
std::string printable(std::string_view text);

/// The first characters, and "…" if there are more: for text from outside that is quoted or repeated.
std::string abridged(std::string_view text, int most_characters = 120);

/// In quotation marks, as much of a text as is needed to find it by.
std::string quoted_start(std::string_view text);

}  // namespace purnel
