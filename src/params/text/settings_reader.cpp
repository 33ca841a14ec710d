/*
 * Reads stitch settings out of a text such as "a=45 s=0.4 stroke.w=2". `parse_params` decodes
 * escapes, lowers the case, splits the text and applies its tokens one by one to plain or to
 * stroke settings, with the `keys` table choosing the reader for each value. Unknown tokens are
 * ignored, and a value that its reader refuses leaves the setting open. The order counts: escapes
 * and decimal commas have to be resolved before the split, since both can contain separators.
 */
#include <algorithm>
#include <cmath>

#include "base/numbers.h"
#include "base/text/unicode.h"
#include "params/text/settings_text.h"
#include "params/text/settings_words.h"
#include "params/text/value_readers.h"

namespace purnel {

namespace {

using Text = std::string_view;

// Numbers with their ranges.

std::optional<double> number_from(double least, Text text) {
  // A value that is too small is refused here, while `number_within` moves it to the nearest
  // bound: "s=0.01" leaves the spacing open, but "lean=90" becomes 60.
  std::optional<double> value = parse_finite(text);
  return value && *value >= least ? value : std::nullopt;
}

std::optional<double> number_within(double low, double high, Text text) {
  std::optional<double> value = parse_finite(text);
  if (value) value = std::clamp(*value, low, high);
  return value;
}

// Expects a value that already went through a range reader, so it is never negative: "r=20"
// arrives here as 9.
std::optional<std::uint32_t> whole_number(std::optional<double> value) {
  if (!value) return std::nullopt;
  return to_count<std::uint32_t>(*value);
}

/// A place on a closed outline, from 0 up to but not including 1, whichever way round it was counted.
std::optional<double> part_of_a_round(Text text) {
  std::optional<double> value = parse_finite(text);
  if (!value) return std::nullopt;
  // `fmod` keeps the sign, so -0.25 stays -0.25 and becomes 0.75 on the next line, while 1.25
  // gives 0.25.
  double part = std::fmod(*value, 1.0);
  if (part < 0) part += 1;
  return part < 1 ? part : 0;  // a hair below 0 has become 1
}

// Words.

std::optional<bool> yes_or_no(Text text) {
  if (text == "1" || text == "on" || text == "yes" || text == "true") return true;
  if (text == "0" || text == "no" || text == "off" || text == "false") return false;
  return std::nullopt;
}

/// For marks that are either there or not: their absence is never a setting of its own.
std::optional<bool> only_yes(Text text) {
  return yes_or_no(text) == true ? std::optional(true) : std::nullopt;
}

std::optional<JoinMode> parse_join_word(Text text) {
  return find_word(join_words, text);
}

std::optional<AppliqueStep> parse_step_word(Text text) {
  return find_word(step_words, text);
}

std::optional<StitchStyle> parse_style_word(Text text) {
  return find_word(style_words, text);
}

std::optional<TileLayout> parse_layout_word(Text text) {
  std::string word(text);
  // Blanks and hyphens don't count, so "brick-column" is looked up as "brickcolumn".
  std::erase_if(word, [](char c) { return c == ' ' || c == '-'; });
  return find_word(layout_words, word);
}

std::optional<bool> parse_sews_word(Text text) {
  // The word says which part of the photo the thread sews. Thread for the light parts belongs on
  // dark cloth, hence `true` for `dark`.
  if (text == "light") return true;
  if (text == "dark") return false;
  return std::nullopt;
}

std::optional<std::vector<LinePoint>> parse_via(Text text) {
  // An empty route is a setting of its own and asks for the straight way; no value would mean that
  // nothing was said.
  if (text == "direct") return std::vector<LinePoint>{};
  return parse_point_list(text, 2000);
}

// `apply` is a plain function pointer, so the lambdas in the table can't capture anything, and the
// table can be `constexpr`.
struct Key {
  Text name;
  Text other_name;  // empty when there is one name only
  void (*apply)(Params&, Text value);
};

// Names are in lower case, as the tokens are. Each entry assigns whatever its reader returns, so a
// later token replaces an earlier one even when it can't be read: "s=0.4 s=x" leaves `spacing`
// open. Some settings have more than two names and therefore two entries, such as `s` and `d` for
// `spacing`.
constexpr Key keys[] = {
    {"a", "angle", [](Params& p, Text v) { p.angle = parse_finite(v); }},
    {"s", "spacing", [](Params& p, Text v) { p.spacing = number_from(0.05, v); }},
    {"d", "density", [](Params& p, Text v) { p.spacing = number_from(0.05, v); }},
    {"l", "len", [](Params& p, Text v) { p.len = number_from(0.3, v); }},
    {"length", "", [](Params& p, Text v) { p.len = number_from(0.3, v); }},
    {"pc", "pull", [](Params& p, Text v) { p.pull = number_from(0, v); }},
    {"ui", "", [](Params& p, Text v) { p.underlay_inset = number_within(0, 3, v); }},
    {"pos", "", [](Params& p, Text v) { p.satin_position = number_within(0, 100, v); }},
    {"r", "repeats", [](Params& p, Text v) { p.repeats = whole_number(number_within(1, 9, v)); }},
    {"w", "width", [](Params& p, Text v) { p.width = parse_positive(v); }},
    {"o", "order", [](Params& p, Text v) { p.order = whole_number(number_from(0, v)); }},
    {"split", "", [](Params& p, Text v) { p.split = number_from(0, v); }},
    {"lean", "", [](Params& p, Text v) { p.lean = number_within(-60, 60, v); }},
    {"st", "start", [](Params& p, Text v) { p.start = part_of_a_round(v); }},
    {"en", "end", [](Params& p, Text v) { p.end = part_of_a_round(v); }},
    {"cell", "", [](Params& p, Text v) { p.cell = number_from(1, v); }},
    {"fade", "", [](Params& p, Text v) { p.fade = number_within(-100, 100, v); }},
    {"contrast", "", [](Params& p, Text v) { p.contrast = number_within(-100, 100, v); }},
    {"tol", "", [](Params& p, Text v) { p.tolerance = number_within(0, 1, v); }},
    {"u", "underlay", [](Params& p, Text v) { p.underlay = yes_or_no(v); }},
    {"ss", "", [](Params& p, Text v) { p.short_stitches = yes_or_no(v); }},
    {"hide", "", [](Params& p, Text v) { p.hide = only_yes(v); }},
    {"lock", "", [](Params& p, Text v) { p.lock = only_yes(v); }},
    {"keep", "", [](Params& p, Text v) { p.keep = only_yes(v); }},
    {"set", "", [](Params& p, Text v) { p.agent_set = v == "agent" ? std::optional(true) : std::nullopt; }},
    {"sews", "", [](Params& p, Text v) { p.dark = parse_sews_word(v); }},
    {"t", "thread", [](Params& p, Text v) { p.thread = parse_hex_color(v); }},
    {"ul", "", [](Params& p, Text v) { p.satin_underlay = parse_satin_underlay(v); }},
    {"fu", "", [](Params& p, Text v) { p.fill_underlay = parse_fill_underlay(v); }},
    {"join", "", [](Params& p, Text v) { p.join = parse_join_word(v); }},
    {"step", "", [](Params& p, Text v) { p.step = parse_step_word(v); }},
    {"style", "", [](Params& p, Text v) { p.style = parse_style_word(v); }},
    {"layout", "", [](Params& p, Text v) { p.layout = parse_layout_word(v); }},
    {"rails", "", [](Params& p, Text v) { p.rails = parse_rails_pair(v); }},
    {"tile", "", [](Params& p, Text v) { p.tile = parse_tile_pair(v); }},
    {"colors", "", [](Params& p, Text v) { p.colors = parse_colors(v); }},
    {"sett", "", [](Params& p, Text v) { p.sett = parse_sett(v); }},
    {"motif", "", [](Params& p, Text v) { p.motif = parse_motif(v); }},
    {"guide", "", [](Params& p, Text v) { p.guide = parse_guide(v); }},
    {"via", "", [](Params& p, Text v) { p.via = parse_via(v); }},
    {"letters", "", [](Params& p, Text v) { p.letters = parse_letters(v); }},
};

/// Applies one token in lower case.
void parse_param_token(Params& params, Text token) {
  // A kind word ends the token here, so a bare flag spelt the same would never be reached.
  if (std::optional<StitchKind> kind = parse_kind_word(token)) {
    params.kind = kind;
    return;
  }
  std::size_t equals = token.find('=');
  // Without a "=", `equals` is `npos` and the whole token becomes the name. The value "1" then
  // switches a bare flag on.
  Text name = token.substr(0, equals);
  Text value = equals == token.npos ? "1" : token.substr(equals + 1);
  // The loop doesn't stop at a match, so one word can set several flags. A flag's name with a
  // value goes on to the keys as well.
  for (const SettingsFlag& flag : settings_flags) {
    if (flag.text == name) params.*flag.field = yes_or_no(value);
  }
  if (equals == token.npos || name.empty()) return;  // an empty name would match an empty `other_name`
  for (const Key& key : keys) {
    if (key.name == name || key.other_name == name) return key.apply(params, value);
  }
}

// Shared by the split in `parse_params` and by `with_decimal_points`, which have to agree on where
// a token ends.
constexpr Text separators = " ,;_";

}  // namespace

Params parse_params(std::string_view text, bool stroke_mode) {
  constexpr Text stroke_mark = "stroke.";
  // Tokens are views, so the text they are cut from has to live through the loop.
  const std::string settings = ascii_lower(decode_name_escapes(text));
  // Two sets make the order of tokens irrelevant between them: "stroke.w=2 w=1" gives a width of 2
  // in stroke mode and 1 otherwise.
  Params plain;
  Params stroke;
  for (Text token : split_at_any(settings, separators)) {
    if (token.starts_with(stroke_mark)) {
      parse_param_token(stroke, token.substr(stroke_mark.size()));
    } else {
      parse_param_token(plain, token);
    }
  }
  // In stroke mode a marked setting that couldn't be read falls back to the plain one. What
  // `merge_params` never takes from its base, such as `guide` or `via`, counts only with the mark.
  return stroke_mode ? merge_params(plain, stroke) : plain;
}

std::string decode_name_escapes(std::string_view text) {
  std::string decoded;
  while (!text.empty()) {
    // Four digits stand for a low character only: "_x1920_" is a width in somebody's name.
    std::size_t digits = text.starts_with("_x00") ? 4 : 2;
    std::optional<std::uint32_t> character;
    // An escape is "_x", the digits and a closing "_": "_x3D_" gives "=" and "_x0020_" a blank.
    // The size is tested first so that the index of the closing "_" lies inside the text.
    if (text.starts_with("_x") && text.size() > digits + 2 && text[digits + 2] == '_')
      character = parse_hex(text.substr(2, digits));
    if (character) {
      push_character(decoded, *character);
      // Drops the digits with "_x" and the closing "_", 2 + 3 = 5 characters for "_x3D_".
      text.remove_prefix(digits + 3);
    } else {
      // One byte is copied and the search goes on at the next, so "__x3D_" still gives "_=".
      decoded += text[0];
      text.remove_prefix(1);
    }
  }
  // Comes after the decoding because the comma or the "=" may itself have been written as an
  // escape.
  return with_decimal_points(std::move(decoded));
}

std::string with_decimal_points(std::string text) {
  // The size check makes the position after the last character count as no digit, so a comma at
  // the end stays a separator.
  auto is_digit = [&](std::size_t i) { return i < text.size() && text[i] >= '0' && text[i] <= '9'; };
  bool in_value = false;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '=') in_value = true;
    if (separators.find(text[i]) == Text::npos) continue;
    // Any separator other than a comma between digits ends the value: in "s=0,4 b 1,2" the first
    // comma becomes a point, the blank ends the value, and the second comma stays. In "s=2,l=3"
    // the comma is followed by a letter and still separates. `i - 1` can't wrap, because a "=" has
    // come before whenever `in_value` holds.
    in_value = in_value && text[i] == ',' && is_digit(i - 1) && is_digit(i + 1);
    if (in_value) text[i] = '.';
  }
  return text;
}

std::optional<StitchKind> parse_kind_word(std::string_view word) {
  // Lowers the case itself, so the word may come in as it was typed.
  return find_word(kind_words, ascii_lower(word));
}

std::optional<std::pair<LetterJoin, double>> parse_join_threshold(std::string_view text) {
  // The letter has to be in lower case, since nothing lowers it here.
  if (text.empty() || (text[0] != 'j' && text[0] != 'r')) return std::nullopt;
  std::optional<double> distance = parse_positive(text.substr(1));
  if (!distance) return std::nullopt;
  // The distance is brought into 0.5 to 20: "j3.5" gives `Jump` with 3.5, and "r30" gives `Run`
  // with 20.
  return std::pair(text[0] == 'j' ? LetterJoin::Jump : LetterJoin::Run, std::clamp(*distance, 0.5, 20.0));
}

}  // namespace purnel
