/*
 * Translates between words for cloth and `FabricClass`. A word is looked up among the main names
 * first, then among the synonyms; the way back gives the main name, so "duck" comes back as
 * "canvas".
 */
#include "params/cloth/fabric_class.h"

namespace purnel {

namespace {

// The position is the enum's value: "rib" at index 5 is `FabricClass::Rib`. Both lists must keep
// the same order and length.
constexpr std::string_view names[] = {"jersey", "fleece", "denim",   "canvas", "pique",  "rib",
                                      "terry",  "twill",  "sweater", "wool",   "mesh",   "corduroy",
                                      "linen",  "felt",   "nylon",   "satin",  "leather"};

struct OtherWord {
  std::string_view word;
  FabricClass material;
};
constexpr OtherWord other_words[] = {{"knit", FabricClass::Jersey},
                                     {"duck", FabricClass::Canvas},
                                     {"piqué", FabricClass::Pique},
                                     {"cap-twill", FabricClass::Twill},
                                     {"ripstop", FabricClass::Nylon}};

}  // namespace

std::optional<FabricClass> fabric_class(std::string_view word) {
  for (std::size_t i = 0; i < std::size(names); ++i) {
    if (names[i] == word) return static_cast<FabricClass>(i);
  }
  for (const OtherWord& other : other_words) {
    if (other.word == word) return other.material;
  }
  return std::nullopt;
}

std::string_view fabric_class_name(FabricClass material) {
  return names[static_cast<std::size_t>(material)];
}

}  // namespace purnel
