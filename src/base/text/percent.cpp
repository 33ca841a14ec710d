/*
 * Decodes percent escapes in one pass, copying through whatever is not a complete escape.
 */
#include "base/text/percent.h"

#include "base/numbers.h"

namespace purnel {

PercentDecoded percent_decoded(std::string_view text) {
  PercentDecoded result;
  for (std::size_t i = 0; i < text.size(); ++i) {
    // "%41" gives 4 * 16 + 1 = 65, "A"; "%4" is too short, so it stays and sets `damaged`.
    if (text[i] == '%' && i + 2 < text.size() && hex_digit(text[i + 1]) >= 0 && hex_digit(text[i + 2]) >= 0) {
      result.bytes += static_cast<char>(hex_digit(text[i + 1]) * 16 + hex_digit(text[i + 2]));
      i += 2;
    } else {
      result.bytes += text[i];
      result.damaged = result.damaged || text[i] == '%';
    }
  }
  return result;
}

}  // namespace purnel
