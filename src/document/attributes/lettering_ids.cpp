#include "document/attributes/lettering_ids.h"

#include <algorithm>

#include "document/attributes/id_words.h"
#include "document/attributes/percent.h"
#include "params/text/settings_text.h"

namespace purnel {

std::vector<std::string> id_text_tokens(std::string_view id) {
  std::string decoded = decode_name_escapes(id);
  std::vector<std::string> tokens;
  for (std::string_view piece : id_pieces(decoded)) {
    if (piece.starts_with("type=") || piece.starts_with("txt=")) tokens.emplace_back(piece);
  }
  return tokens;
}

bool id_marks_lettering(std::string_view id) {
  std::vector<std::string> tokens = id_text_tokens(id);
  auto has = [&](std::string_view key) {
    return std::any_of(tokens.begin(), tokens.end(),
                       [key](const std::string& token) { return token.starts_with(key); });
  };
  return has("type=") && has("txt=");
}

std::string id_lettering_text(std::string_view id) {
  for (std::string_view token : id_text_tokens(id))
    if (token.starts_with("txt=")) return percent_decode_id_text(token.substr(4));
  return {};
}

}  // namespace purnel
