#include "document/attributes/percent.h"

#include <optional>

#include "base/numbers.h"
#include "base/unicode.h"

namespace purnel {

namespace {

std::optional<std::string> decoded(std::string_view piece) {
  std::string text;
  for (std::size_t i = 0; i < piece.size(); ++i) {
    if (piece[i] != '%') {
      text += piece[i];
      continue;
    }
    int high = i + 2 < piece.size() ? hex_digit(piece[i + 1]) : -1;
    int low = i + 2 < piece.size() ? hex_digit(piece[i + 2]) : -1;
    if (high < 0 || low < 0) return std::nullopt;
    text += static_cast<char>(high * 16 + low);
    i += 2;
  }
  if (text.empty() || !is_utf8(text)) return std::nullopt;
  return text;
}

}  // namespace

std::string percent_encoded(std::string_view text, std::string_view plain) {
  constexpr std::string_view digits = "0123456789ABCDEF";
  std::string result;
  for (char c : text) {
    bool letter_or_digit = (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
    if (letter_or_digit || plain.find(c) != std::string_view::npos) {
      result += c;
    } else {
      auto byte = static_cast<unsigned char>(c);
      result += '%';
      result += digits[byte >> 4];
      result += digits[byte & 15];
    }
  }
  return result;
}

std::vector<std::string> percent_decoded_pieces(std::string_view text) {
  std::vector<std::string> pieces;
  for (std::string_view piece : split(text, ',')) {
    if (std::optional<std::string> plain = decoded(piece)) pieces.push_back(std::move(*plain));
  }
  return pieces;
}

}  // namespace purnel
