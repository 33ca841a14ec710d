/*
 * Splits a name at its first hyphen and reads weight, slant and width from the words behind it.
 * What they don't mention keeps the value that the caller passed in.
 */
#include "fonts/postscript_name.h"

#include <utility>

#include "base/text/unicode.h"

namespace purnel {

namespace {

/// The first that a name holds counts, so the longer words come first.
constexpr std::pair<std::string_view, double> weight_words[] = {
    {"thin", 100},      {"extralight", 200}, {"ultralight", 200}, {"light", 300},
    {"medium", 500},    {"semibold", 600},   {"demi", 600},       {"extrabold", 800},
    {"ultrabold", 800}, {"bold", 700},       {"black", 900},      {"heavy", 900}};

constexpr double condensed = 75;

}  // namespace

NamedFace read_postscript_name(std::string_view name, FaceStyle style) {
  // A PostScript name can't hold blanks, so this is a family's own name.
  if (name.find(' ') != name.npos) return {std::string(name), style};
  std::string_view family = name.substr(0, name.find('-'));
  std::string words = ascii_lower(name.substr(family.size()));
  auto says = [&](std::string_view word) { return words.find(word) != words.npos; };
  // "-DemiBold" stops at "demi" and gets 600, not the 700 of "bold".
  for (auto [word, weight] : weight_words) {
    if (!says(word)) continue;
    style.weight = weight;
    break;
  }
  if (says("ital") || says("obl") || words.ends_with("it")) style.slant = FontSlant::Italic;
  if (says("cond") || says("narrow")) style.stretch = condensed;
  // Who made the face, and for what: "ArialMT", "CourierNewPSMT".
  for (std::string_view maker : {"MT", "PS"}) {
    // "MT" goes before "PS", so "CourierNewPSMT" loses both. A name that is nothing but "MT"
    // stays.
    if (family.size() > maker.size() && family.ends_with(maker)) family.remove_suffix(maker.size());
  }
  return {std::string(family), style};
}

}  // namespace purnel
