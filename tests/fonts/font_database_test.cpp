/*
 * Checks how a font face is chosen by family, style, generic name or missing letter, how families
 * are listed and written into SVG attributes, and how gaps in a font's letters are reported. Most
 * database tests use made-up faces from `face`, whose file name serves to tell which one was
 * picked. A few use the installed fonts, which the tests expect to be the Liberation families
 * alone.
 */
#include "fonts/font_database.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "base/text/unicode.h"
#include "fonts/coverage.h"
#include "fonts/families.h"

namespace purnel {
namespace {

using enum FontSlant;

FontFace face(std::vector<std::string> families, std::string file, FaceStyle style,
              std::u32string letters = {}) {
  // The letters are captured by copy, so the face can still answer after the arguments of this
  // call are gone.
  return {std::move(families), style, std::move(file), 0, 0, [letters](char32_t c) {
            return letters.find(c) != letters.npos;
          }};
}

TEST(FontDatabase, MatchesWidthThenSlantThenWeight) {
  FontDatabase database({face({"A"}, "light", {300}), face({"A"}, "medium", {500}),
                         face({"A"}, "black", {900}), face({"A"}, "oblique", {400, 100, Oblique}),
                         face({"A", "A Narrow"}, "narrow", {700, 75})});
  // Weights follow the CSS rules: 400 tries up to 500 first, 390 goes down to 300, 510 goes up to
  // 900, and 100 finds nothing lighter and takes 300. Width comes before slant, so at 90 the
  // narrow upright face beats the oblique one of width 100. An oblique face serves for italic.
  const std::pair<FaceStyle, std::string> cases[] = {{{400}, "medium"},
                                                     {{390}, "light"},
                                                     {{100}, "light"},
                                                     {{510}, "black"},
                                                     {{900, 100, Italic}, "oblique"},
                                                     {{400, 90, Italic}, "narrow"},
                                                     {{400, 150}, "medium"}};
  for (const auto& [style, file] : cases) EXPECT_EQ(database.find("a", style)->file, file) << style.weight;
  // Neither case nor spaces matter, and each name of a face leads to it.
  for (const char* name : {"A NARROW", "aNarrow"}) EXPECT_EQ(database.find(name)->file, "narrow");
  EXPECT_EQ(database.find("B"), nullptr);
}

TEST(FontDatabase, KnowsAFaceByItsPostScriptName) {
  EXPECT_EQ(font_database().find("liberationsans-bold")->style.weight, 700);
  EXPECT_EQ(font_database().find(""), nullptr);
}

TEST(FontDatabase, KnowsGenericFamiliesAndWhoHasALetter) {
  FontDatabase database({face({"Other"}, "plain", {}, U"x"), face({"Other"}, "bold", {700}, U"x"),
                         face({"Liberation Sans"}, "liberation", {}), face({"Arial"}, "arial", {})});
  // Arial is preferred to Liberation Sans although it comes later in the list. Without a suitable
  // serif family there is no answer, not just some other font.
  EXPECT_EQ(database.find_generic("sans-serif")->file, "arial");
  EXPECT_EQ(database.find_generic("serif"), nullptr);
  // Two faces have the letter; the weight of 700 is nearer to 600 than the default of the plain
  // one.
  EXPECT_EQ(database.find_fallback('x', {600})->file, "bold");
  EXPECT_EQ(database.find_fallback('y', {}), nullptr);
}

TEST(FontDatabase, TakesNoSignOfACertainFontFromAnother) {
  FontFace coloured = face({"Emoji"}, "emoji", {}, U"♥");
  coloured.is_coloured = true;
  FontDatabase database({coloured, face({"Icons"}, "icons", {}, U"\uE000♥")});
  // The coloured font comes first and has the heart but is passed over. The next character is from
  // the private use area, where each font has its own signs, so no other font may stand in for it.
  EXPECT_EQ(database.find_fallback(U'♥', {})->file, "icons");
  EXPECT_EQ(database.find_fallback(U'\uE000', {}), nullptr);
}

TEST(Families, AreListedOnceEachAndInOrder) {
  std::uint64_t generation = fonts_generation();
  const std::vector<std::string>& families = available_font_families();
  EXPECT_EQ(std::ranges::count(families, "Liberation Sans"), 1);  // it has four faces
  // Sorted without regard to case.
  EXPECT_TRUE(std::ranges::is_sorted(families, {}, to_lower));
  for (const std::string& family : families) EXPECT_TRUE(family.starts_with("Liberation ")) << family;
  EXPECT_NE(font_database().find(default_font_family()), nullptr);
  EXPECT_GT(generation, families.size());
}

TEST(Families, AreQuotedWhereTheyWouldBeMisread) {
  // Serif is quoted because it would otherwise mean the generic family. Double quotes are used
  // where the name has only a single one; with both kinds, the single quote is escaped. A
  // backslash is doubled.
  const std::pair<const char*, const char*> cases[] = {{"Liberation Sans", "Liberation Sans"},
                                                       {"Serif", "'Serif'"},
                                                       {"a,b", "'a,b'"},
                                                       {R"(Jo's\)", R"("Jo's\\")"},
                                                       {R"(a'b"c)", R"('a\'b"c')"}};
  for (auto [name, text] : cases) EXPECT_EQ(css_family_text(name, false), text);
}

TEST(Families, AreFollowedByTheirClass) {
  EXPECT_EQ(font_attributes("Liberation Mono", FontClass::Script, true, true),
            R"(font-family="'Liberation Mono', monospace" font-weight="bold" font-style="italic")");
  EXPECT_TRUE(font_attributes("L&st", FontClass::Script, false, false)
                  .starts_with(R"(font-family="'L&amp;st', 'Dancing Script', cursive")"));
  EXPECT_TRUE(
      font_attributes("Lost", FontClass::Unclassified, false, false).starts_with(R"(font-family="Lost" )"));
}

TEST(Coverage, AFewGreekLettersForFormulasMakeNoGreekFont) {
  FontFace latin = face({"Latin"}, "latin", {}, U"AneΔμ");
  // The font has two of the five letters in the Greek word, less than half, so Greek is lacking.
  // With two of four it is not. The missing é and heart don't make it lack Latin or anything else.
  EXPECT_EQ(lacked_scripts(latin, U"Anneé ♥ Δήμος"), std::set<std::string_view>{"Grek"});
  EXPECT_EQ(lacked_scripts(latin, U"Δμος"), std::set<std::string_view>()) << "half of them are enough";
}

TEST(Coverage, ListsEachMissingLetterOnce) {
  // The missing letters come in the order of their first appearance. Soft hyphen, joiner,
  // variation selector and line break have nothing to show and aren't missed.
  EXPECT_EQ(missing_characters("Liberation Sans", "語a \u00ad\u200d\ufe0f日語\n"), U"語日");
  // For a font that isn't there no letters are listed.
  EXPECT_EQ(missing_characters("Lost", "語"), U"");
}

}  // namespace
}  // namespace purnel
