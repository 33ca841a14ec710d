/*
 * Makes outside text fit to show, working by whole characters so that no UTF-8 sequence is cut.
 */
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

// What was taken off `rest` is the part to keep: "Größe" with a limit of 3 keeps 4 bytes and gives
// "Grö…".
std::string abridged(std::string_view text, int most_characters) {
  std::string_view rest = text;
  for (int i = 0; i < most_characters && !rest.empty(); ++i) take_character(rest);
  return std::string(text.substr(0, text.size() - rest.size())) + (rest.empty() ? "" : "…");
}

std::string quoted_start(std::string_view text) {
  return '"' + printable(abridged(text, 40)) + '"';
}

}  // namespace purnel
