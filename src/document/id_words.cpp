/*
 * Splits an id into pieces and tells the words of a name from the tokens that hold settings.
 * id_name_words undoes the escapes first, so separators that were escaped split the name as well.
 */
#include "document/id_words.h"

#include <algorithm>
#include <array>

#include "base/unicode.h"
#include "params/settings_text.h"

namespace purnel {

// The pieces are views into `id`, which has to outlive them. Separators in a row give no empty
// pieces: "_red__star" yields "red" and "star".
std::vector<std::string_view> id_pieces(std::string_view id) {
  constexpr std::string_view separators = " _,;";
  std::vector<std::string_view> pieces;
  while (!id.empty()) {
    std::size_t end = std::min(id.find_first_of(separators), id.size());
    if (end > 0) pieces.push_back(id.substr(0, end));
    id.remove_prefix(std::min(end + 1, id.size()));
  }
  return pieces;
}

std::vector<std::string> id_name_words(std::string_view id) {
  std::string decoded = decode_name_escapes(id);
  std::vector<std::string> words;
  if (decoded.starts_with("qm-")) return words;
  // The words are copied out because the pieces point into `decoded`, which ends with this
  // function.
  for (std::string_view piece : id_pieces(decoded)) {
    if (!piece.starts_with('#') && !is_settings_token(piece)) words.emplace_back(piece);
  }
  return words;
}

bool is_settings_token(std::string_view piece) {
  constexpr std::array<std::string_view, 10> flags{"cut",    "trim",   "stop",   "even",    "nobg",
                                                   "border", "spiral", "mitred", "overlap", "trimbefore"};
  std::string lower = ascii_lower(piece);
  std::string_view token = lower;
  // Settings of the stroke are judged by what follows the prefix: "Stroke.Trim" is lowered, cut to
  // "trim" and found among the flags. Anything with an equals sign counts as a setting, known or
  // not.
  if (token.starts_with("stroke.")) token.remove_prefix(7);
  return parse_kind_word(token) || std::find(flags.begin(), flags.end(), token) != flags.end() ||
         token.find('=') != std::string_view::npos;
}

}  // namespace purnel
