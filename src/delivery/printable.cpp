#include "delivery/printable.h"

#include "base/unicode.h"

namespace purnel {

std::string printable(std::string_view text) {
  std::string shown;
  while (!text.empty()) {
    char32_t c = take_character(text);
    push_character(shown, c < 0x20 || (c >= 0x7f && c <= 0x9f) ? U'?' : c);
  }
  return shown;
}

}  // namespace purnel
