/*
 * Writes a lettering as a token of options and a token of letters, and reads one back from an id.
 * Both directions have to match: the guide goes out in mm and comes back through the opposite
 * transform, and what is percent-encoded on the way out is decoded on the way in.
 */
#include "document/lettering/id_tokens.h"

#include "base/text/unicode.h"
#include "document/attributes/lettering_ids.h"
#include "document/attributes/percent.h"
#include "document/lettering/option_text.h"

namespace purnel {

namespace {

/// What follows `key` in the first piece that begins with it.
template <class Pieces>
std::optional<std::string_view> value_after(std::string_view key, const Pieces& pieces) {
  // The result is a view into the piece, so the text behind the pieces must outlive it.
  for (std::string_view piece : pieces) {
    if (piece.starts_with(key)) return piece.substr(key.size());
  }
  return std::nullopt;
}

}  // namespace

std::vector<std::string> lettering_attr_text(const Lettering& lettering) {
  std::string options = lettering_options_text(lettering);
  // The path joins the options before they are encoded, so it travels inside the one token.
  if (lettering.path)
    options += ";path=" + bezier_path_to_svg_data(transform_bezier_path(*lettering.path, guide_to_mm));
  return {"type=" + percent_encode_id_text(options), "txt=" + percent_encode_id_text(lettering.text)};
}

std::optional<Lettering> lettering_from_id(std::string_view id, Rgb rgb, std::optional<StitchKind> kind) {
  std::vector<std::string> tokens = id_text_tokens(id);
  std::optional<std::string_view> type = value_after("type=", tokens);
  std::string letters = id_lettering_text(id);
  // Letters that are only blanks count as no lettering.
  if (!type || trim(letters).empty()) return std::nullopt;
  std::string options = percent_decode_id_text(*type);

  Lettering lettering = parse_lettering_attr(options, std::move(letters), rgb, kind);
  // Options are split only after decoding, when their semicolons are back. The path is used only
  // if the options also name a guide.
  if (auto guide = value_after("path=", split(options, ';')); guide && options_name_a_guide(options))
    lettering.path = transform_bezier_path(parse_svg_path_data(*guide), guide_from_mm);
  return lettering;
}

}  // namespace purnel
