#include "document/attributes/id_words.h"

#include <algorithm>
#include <optional>

#include "base/text/ascii.h"
#include "base/text/unicode.h"
#include "params/text/settings_text.h"
#include "params/text/settings_words.h"

namespace purnel {

namespace {

/// Where the last "_x" stands, if one more "_" would make an escape of it.
std::optional<std::size_t> open_escape(const std::string& id) {
  std::size_t start = id.rfind("_x");
  if (start == id.npos || decode_name_escapes(id + '_') == decode_name_escapes(id) + '_') return std::nullopt;
  return start;
}

}  // namespace

std::vector<std::string_view> id_pieces(std::string_view id) {
  std::vector<std::string_view> pieces = split_at_any(id, " _,;");
  std::erase(pieces, "");
  return pieces;
}

std::vector<std::string> id_name_words(std::string_view id) {
  std::string decoded = decode_name_escapes(id);
  std::vector<std::string> words;
  if (decoded.starts_with("qm-")) return words;
  for (std::string_view piece : id_pieces(decoded)) {
    if (!piece.starts_with('#') && !is_settings_token(piece)) words.emplace_back(piece);
  }
  return words;
}

void add_id_piece(std::string& id, std::string_view piece) {
  if (std::optional<std::size_t> start = open_escape(id))
    id.insert(*start + 1, "x5F_");  // its "_" is now an escape itself
  if (!id.empty()) id += '_';
  for (char c : piece) {
    // Control characters can't stand in XML as they are.
    if (static_cast<unsigned char>(c) < ' ') {
      id += "_x" + hex_byte(static_cast<std::uint8_t>(c), HexLetters::Capital) + '_';
    } else {
      id += c;
    }
  }
}

bool is_settings_token(std::string_view piece) {
  std::string lower = ascii_lower(piece);
  std::string_view token = lower;
  if (token.starts_with("stroke.")) token.remove_prefix(7);
  bool is_flag = std::any_of(std::begin(settings_flags), std::end(settings_flags),
                             [&](const SettingsFlag& flag) { return flag.text == token; });
  return is_flag || parse_kind_word(token) || token.find('=') != std::string_view::npos;
}

}  // namespace purnel
