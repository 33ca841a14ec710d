#include "base/text/printable.h"

#include "base/text/unicode.h"

namespace purnel {

std::string printable(std::string_view text) {
  std::string shown;
  while (!text.empty()) {
    char32_t c = take_character(text);
    push_character(shown, is_control(c) ? U'?' : c);
  }
  return shown;
}

}  // namespace purnel
