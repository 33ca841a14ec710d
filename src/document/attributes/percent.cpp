#include "document/attributes/percent.h"

#include "base/text/ascii.h"
#include "base/text/percent.h"
#include "base/text/unicode.h"

namespace purnel {

namespace {

bool fits_in_xml(char32_t c) {
  return c >= ' ' ? c != 0xFFFE && c != 0xFFFF : c == '\t' || c == '\n' || c == '\r';
}

}  // namespace

std::string percent_encoded(std::string_view text, std::string_view plain) {
  std::string result;
  for (char c : text) {
    if (is_ascii_letter_or_digit(c) || plain.find(c) != std::string_view::npos) {
      result += c;
    } else {
      result += '%' + hex_byte(static_cast<std::uint8_t>(c), HexLetters::Capital);
    }
  }
  return result;
}

std::vector<std::string> percent_decoded_pieces(std::string_view text) {
  std::vector<std::string> pieces;
  for (std::string_view piece : split(text, ',')) {
    auto [plain, damaged] = percent_decoded(piece);
    if (!damaged && !plain.empty() && is_utf8(plain)) pieces.push_back(std::move(plain));
  }
  return pieces;
}

std::string percent_encode_id_text(std::string_view text) {
  return percent_encoded(text, "-.");
}

std::string percent_decode_id_text(std::string_view text) {
  std::string repaired = repaired_utf8(percent_decoded(text).bytes);
  std::string result;
  for (std::string_view rest = repaired; !rest.empty();) {
    if (char32_t c = take_character(rest); fits_in_xml(c)) push_character(result, c);
  }
  return result;
}

}  // namespace purnel
