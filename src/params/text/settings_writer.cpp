/*
 * Writes a Params as a list of setting tokens. params_text goes through the fields in a fixed
 * order and hands them to a Tokens collector, which passes over unset ones and formats the others
 * as a bare word or as "key=value". Structured values are built from the inside out: numbers into
 * points, points into lines, lines into a motif, with a separator of its own at each level. The
 * words come from the tables that the readers use too, so a change of form here has to be matched
 * by the reader of that value.
 */
#include "base/numbers.h"
#include "params/text/settings_text.h"
#include "params/text/settings_words.h"

namespace purnel {

namespace {

/// The items' texts with `separator` between them.
template <class Items, class Write>
std::string joined(const Items& items, char separator, Write write) {
  std::string text;
  // A flag rather than a test for an empty text: an item that writes as nothing still gets its
  // separator, so the number of pieces stays right.
  bool first = true;
  for (const auto& item : items) {
    if (!first) text += separator;
    first = false;
    text += write(item);
  }
  return text;
}

/// "rrggbb".
std::string colour_text(Rgb colour) {
  // Colours in the grammar have no leading sign, so the first character of hex_text is cut off.
  return hex_text(colour).substr(1);
}

// A point at 2 and 3.5 gives "2:3.5". The tile size borrows this form for its width and height.
std::string point_text(Point point) {
  return short_number_text(point.x) + ":" + short_number_text(point.y);
}

// Without handles two numbers are enough, as parse_line_point fills the other four with 0. With
// one handle set, all six are written, because the reader takes either 2 or 6 numbers.
std::string line_point_text(const LinePoint& point) {
  std::string text = point_text({point.x, point.y});
  if (point.h_in == Point{} && point.h_out == Point{}) return text;
  return text + ":" + point_text(point.h_in) + ":" + point_text(point.h_out);
}

std::string line_text(const Polyline& line) {
  return joined(line, '+', point_text);
}

// Writes the set bits from the lowest up: flags of 5 give the words for 1 and 4 with "+" between
// them. The empty set needs the word "none", which parse_flags reads back as 0.
template <std::size_t count>
std::string flags_text(std::uint8_t flags, const SettingsWord<std::uint8_t> (&words)[count]) {
  std::string text;
  // Visits 1, 2 and 4. A flag with a higher bit would need a higher limit here, or it would be
  // left out of the text.
  for (std::uint8_t bit = 1; bit <= 4; bit = static_cast<std::uint8_t>(bit * 2)) {
    if (!(flags & bit)) continue;
    if (!text.empty()) text += '+';
    text += word_of(words, bit);
  }
  return text.empty() ? "none" : text;
}

/// Collects the tokens of the fields that are set.
class Tokens {
 public:
  void add(std::string token) { tokens_.push_back(std::move(token)); }

  /// A word that stands for true; false isn't written.
  void word(std::string_view text, std::optional<bool> value) {
    // An unset optional doesn't equal true, so unset and false both add nothing.
    if (value == true) add(std::string(text));
  }
  /// "cut" or "cut=0".
  void word_or_off(std::string_view text, std::optional<bool> value) {
    // False needs a token of its own here, since leaving it out would read back as unset.
    if (value) add(std::string(text) + (*value ? "" : "=0"));
  }
  /// "u=1" or "u=0".
  void flag(std::string_view key, std::optional<bool> value) {
    if (value) add(std::string(key) + (*value ? "=1" : "=0"));
  }
  void number(std::string_view key, std::optional<double> value) {
    if (value) add(std::string(key) + "=" + short_number_text(*value));
  }
  template <class Value, class Write>
  void value(std::string_view key, const std::optional<Value>& value, Write write) {
    // `write` runs only on a set value. Its result is turned into a string here, so it may return
    // a literal, a view or a string.
    if (value) add(std::string(key) + "=" + std::string(write(*value)));
  }
  template <class Value, std::size_t count>
  void choice(std::string_view key, std::optional<Value> value, const SettingsWord<Value> (&words)[count]) {
    if (value) add(std::string(key) + "=" + std::string(word_of(words, *value)));
  }

  // Moves the list out, so it has to be the last call on a collector.
  std::vector<std::string> take() { return std::move(tokens_); }

 private:
  std::vector<std::string> tokens_;
};

}  // namespace

std::string_view kind_word(StitchKind kind) {
  return word_of(kind_words, kind);
}

// The order of the calls is the order of the tokens. Which helper a field goes through decides
// whether its false is written: `word` drops it, while `flag` and `word_or_off` write "=0".
std::vector<std::string> params_text(const Params& params) {
  Tokens tokens;
  if (params.kind) tokens.add(std::string(kind_word(*params.kind)));
  tokens.word("border", params.border);
  tokens.word("spiral", params.spiral);
  tokens.flag("trimbefore", params.trim_before);
  tokens.word("trim", params.trim);
  tokens.choice("join", params.join, join_words);
  tokens.choice("step", params.step, step_words);
  tokens.word("set=agent", params.agent_set);
  // An empty list is left out because parse_letters gives nothing for a text without letters.
  // Letter 3 with Trim and letter 5 with Jump give "letters=3t+5j".
  if (params.letters && !params.letters->empty()) {
    tokens.add("letters=" + joined(*params.letters, '+', [](const auto& letter) {
                 return std::to_string(letter.first) + std::string(word_of(letter_join_words, letter.second));
               }));
  }
  tokens.word("stop", params.stop);
  tokens.word("hide=1", params.hide);
  tokens.word("keep=1", params.keep);
  tokens.word("lock=1", params.lock);
  tokens.number("a", params.angle);
  tokens.number("s", params.spacing);
  tokens.number("l", params.len);
  tokens.number("pc", params.pull);
  tokens.number("ui", params.underlay_inset);
  tokens.number("pos", params.satin_position);
  tokens.number("w", params.width);
  tokens.number("r", params.repeats);
  tokens.number("split", params.split);
  // A lean of 0 adds no token, whereas the other numbers are written at 0 too.
  if (params.lean != 0) tokens.number("lean", params.lean);
  tokens.number("st", params.start);
  tokens.number("en", params.end);
  tokens.number("cell", params.cell);
  tokens.number("fade", params.fade);
  tokens.flag("even", params.even);
  tokens.word_or_off("overlap", params.overlap);
  tokens.word_or_off("cut", params.cut);
  tokens.word_or_off("mitred", params.mitred);
  tokens.value("rails", params.rails, [](const auto& rails) {
    return std::to_string(rails.first) + "+" + std::to_string(rails.second);
  });
  tokens.choice("style", params.style, style_words);
  tokens.value("colors", params.colors,
               [](const auto& colours) { return joined(colours, '+', colour_text); });
  tokens.value("sett", params.sett, [](const auto& stripes) {
    return joined(stripes, '+', [](const auto& stripe) {
      return colour_text(stripe.first) + ":" + short_number_text(stripe.second);
    });
  });
  // "/" parts the lines and "+" the points within a line, the same two levels at which parse_motif
  // splits.
  tokens.value("motif", params.motif, [](const auto& lines) { return joined(lines, '/', line_text); });
  tokens.value("guide", params.guide,
               [](const auto& points) { return joined(points, '+', line_point_text); });
  tokens.value("tile", params.tile, [](const auto& tile) { return point_text({tile.first, tile.second}); });
  tokens.choice("layout", params.layout, layout_words);
  tokens.number("contrast", params.contrast);
  // The word is the opposite of the field's name: true is written "sews=light" and false
  // "sews=dark".
  tokens.value("sews", params.dark, [](bool dark) { return dark ? "light" : "dark"; });
  tokens.word_or_off("nobg", params.no_background);
  tokens.number("tol", params.tolerance);
  // A list that is set but empty differs from an unset one, so it gets the word "direct" instead
  // of an empty value.
  tokens.value("via", params.via, [](const auto& points) {
    return points.empty() ? "direct" : joined(points, '+', line_point_text);
  });
  tokens.flag("u", params.underlay);
  tokens.value("ul", params.satin_underlay,
               [](auto flags) { return flags_text(flags, satin_underlay_words); });
  tokens.value("fu", params.fill_underlay, [](auto flags) { return flags_text(flags, fill_underlay_words); });
  tokens.flag("ss", params.short_stitches);
  tokens.value("t", params.thread, colour_text);
  tokens.value("o", params.order, [](std::uint32_t order) { return std::to_string(order); });
  return tokens.take();
}

}  // namespace purnel
