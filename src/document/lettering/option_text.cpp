/*
 * Converts the options of a lettering to text and back. Reading starts from a default `Lettering`
 * and lets each "key=value" piece set its field, so a key that is left out keeps the default.
 * Writing relies on that and omits several fields that have their usual value. Limits are applied
 * on reading, except for the distance of a `link`, which is also limited when written.
 */
#include "document/lettering/option_text.h"

#include <algorithm>
#include <array>

#include "base/numbers.h"
#include "base/text/unicode.h"
#include "fonts/families.h"
#include "params/text/settings_text.h"

namespace purnel {

namespace {

/// By `FontClass`.
constexpr std::array<std::string_view, 4> class_words = {"serif", "sans", "script", "mono"};

// The place in `class_words` is the value of the enum, so both must keep the same order. An
// unknown word gives `Unclassified`.
FontClass parse_font_class(std::string_view word) {
  auto found = std::ranges::find(class_words, word);
  return found == class_words.end() ? FontClass::Unclassified
                                    : static_cast<FontClass>(found - class_words.begin());
}

// Takes the words of `text-anchor` too; anything else is centred.
LetteringAlign parse_align(std::string_view word) {
  if (word == "left" || word == "start") return LetteringAlign::Left;
  return word == "right" || word == "end" ? LetteringAlign::Right : LetteringAlign::Centre;
}

/// "2:0.5,4:-0.2"; bad pairs are passed over.
std::vector<std::pair<std::uint64_t, double>> parse_kern(std::string_view text) {
  // A pair needs a whole index and a finite shift: "2:0.5,x:1,4" gives only the shift of 0.5 at
  // index 2.
  std::vector<std::pair<std::uint64_t, double>> pairs;
  for (std::string_view piece : split(text, ',')) {
    auto halves = split_once(piece, ':');
    if (!halves) continue;
    std::optional<std::uint64_t> index = parse_whole<std::uint64_t>(halves->first);
    std::optional<double> shift = parse_finite(halves->second);
    if (index && shift) pairs.emplace_back(*index, *shift);
  }
  return pairs;
}

// Called for every key, with no number where the value isn't one. A bad size leaves the field as
// it was, while the others fall back to a fixed value: "leading=9" becomes 5 and "leading=x" 1.5.
// A bad spacing gives 0, not the 0.4 that stands when the key is absent.
void read_number(std::string_view key, std::optional<double> number, Lettering& lettering) {
  auto within = [&](double least, double most) {
    return number ? std::optional(std::clamp(*number, least, most)) : std::nullopt;
  };
  if (key == "size" && number) lettering.size = std::max(*number, 1.0);
  if (key == "spacing") lettering.spacing = number.value_or(0);
  if (key == "arc") lettering.arc = number.value_or(0);
  if (key == "leading") lettering.leading = within(0.5, 5).value_or(1.5);
  if (key == "hscale") lettering.hscale = within(20, 400).value_or(100);
  if (key == "vscale") lettering.vscale = within(20, 400).value_or(100);
  if (key == "offset") lettering.offset = within(0, 1).value_or(0);
  // Stays none for a bad number, which differs from an end at 1.
  if (key == "end") lettering.end = within(0, 1);
}

void read_option(std::string_view key, std::string_view value, Lettering& lettering) {
  read_number(key, parse_finite(value), lettering);
  if (key == "bold") lettering.bold = value == "1";
  if (key == "italic") lettering.italic = value == "1";
  if (key == "flip") lettering.flip = value == "1";
  if (key == "align") lettering.align = parse_align(value);
  if (key == "case") lettering.letter_case = parse_letter_case(value).value_or(LetterCase::Typed);
  if (key == "like") lettering.like = parse_font_class(value);
  if (key == "link") lettering.link = parse_join_threshold(value);
  if (key == "kern") lettering.kern = parse_kern(value);
}

// A jump at 3 mm becomes "j3" and a trim at 50 mm "t20".
std::string join_threshold_text(LetterJoin join, double distance_mm) {
  char letter = join == LetterJoin::Trim ? 't' : join == LetterJoin::Jump ? 'j' : 'r';
  return letter + short_number_text(std::clamp(distance_mm, 0.5, 20.0));
}

std::string kern_text(const Lettering& lettering) {
  std::string text;
  for (auto [index, shift] : lettering.kern) {
    if (!text.empty()) text += ',';
    text += std::to_string(index) + ":" + short_number_text(shift);
  }
  return text;
}

}  // namespace

Lettering parse_lettering_attr(std::string_view options, std::string text, Rgb rgb,
                               std::optional<StitchKind> kind) {
  Lettering lettering;
  lettering.text = std::move(text);
  lettering.rgb = rgb;
  lettering.kind = kind;
  // Kept apart from the lettering so that the default family is used only when no "font" key
  // occurs. It is a view into `options` until it is copied at the end.
  std::optional<std::string_view> font;
  for (std::string_view piece : split(options, ';')) {
    auto option = split_once(piece, '=');
    if (!option) continue;
    if (option->first == "font") font = option->second;
    // Pieces are applied in turn, so the last of several equal keys counts.
    read_option(option->first, option->second, lettering);
  }
  lettering.font = font ? *font : default_font_family();
  return lettering;
}

std::string lettering_options_text(const Lettering& lettering) {
  std::string text = "font=" + lettering.font;
  // A ";" in the font's name would end the option early when it is read, so "A;B" is stored as
  // "A,B". This has to come before the other options are added, or their own separators would be
  // replaced.
  std::ranges::replace(text, ';', ',');
  auto word = [&](std::string_view key, std::string_view value) {
    text.append(";").append(key).append("=").append(value);
  };
  auto number = [&](std::string_view key, double value) { word(key, short_number_text(value)); };
  auto flag = [&](std::string_view key, bool value) { word(key, value ? "1" : "0"); };

  // Has the same defaults that `parse_lettering_attr` starts from, so a field left out below comes
  // back unchanged.
  const Lettering usual;
  number("size", lettering.size);
  number("spacing", lettering.spacing);
  number("arc", lettering.arc);
  flag("bold", lettering.bold);
  flag("italic", lettering.italic);
  if (lettering.leading != usual.leading) number("leading", lettering.leading);
  // Centre is the usual alignment, so only left and right can get here.
  if (lettering.align != usual.align)
    word("align", lettering.align == LetteringAlign::Left ? "left" : "right");
  if (lettering.hscale != usual.hscale) number("hscale", lettering.hscale);
  if (lettering.vscale != usual.vscale) number("vscale", lettering.vscale);
  if (lettering.letter_case != usual.letter_case) word("case", letter_case_word(lettering.letter_case));
  // Offset, flip and end mean something only along a guide, and are dropped without one. The guide
  // itself isn't part of this text.
  if (lettering.path) {
    flag("onpath", true);
    number("offset", lettering.offset);
    flag("flip", lettering.flip);
    if (lettering.end) number("end", *lettering.end);
  }
  FontClass like = load_font_face(lettering.font);
  // When the font gives no class, the one that the lettering already carries is written again, so
  // it isn't lost by saving where the font isn't installed.
  if (like == FontClass::Unclassified) like = lettering.like;
  if (like != FontClass::Unclassified) word("like", class_words.at(static_cast<std::size_t>(like)));
  if (lettering.link) word("link", join_threshold_text(lettering.link->first, lettering.link->second));
  if (!lettering.kern.empty()) word("kern", kern_text(lettering));
  return text;
}

bool options_name_a_guide(std::string_view options) {
  return options.find("onpath=1") != std::string_view::npos;
}

}  // namespace purnel
