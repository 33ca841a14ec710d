#include "base/text/unicode.h"

#include <gtest/gtest.h>

#include "base/text/scripts.h"

namespace purnel {
namespace {

TEST(Unicode, MapsCaseInFull) {
  EXPECT_EQ(to_lower("ÄPPLIQUÉ ΟΔΟΣ"), "äppliqué οδος");
  EXPECT_EQ(to_upper("straße"), "STRASSE");
  EXPECT_EQ(ascii_lower("ÄB"), "Äb");
}

TEST(Unicode, TrimsAndSplitsAtEveryKindOfBlank) {
  EXPECT_EQ(trim("\u00a0\t a b\u3000\n"), "a b");
  EXPECT_EQ(trim(" \u2003 "), "");
  std::vector<std::string_view> words{"a", "é", "b"};
  EXPECT_EQ(split_white_space("  a\u2003é\n\nb"), words);
  EXPECT_EQ(split(",a,,", ',').size(), 4U);
}

TEST(Unicode, KnowsLettersAndDigits) {
  EXPECT_TRUE(is_letter_or_digit(U'é') && is_letter_or_digit(U'字') && is_letter_or_digit(U'5'));
  EXPECT_TRUE(is_letter_or_digit(U'½') && is_letter_or_digit(U'٣') && !is_letter_or_digit(U'-'));
}

TEST(Unicode, MakesOneCharacterOfALetterAndItsAccent) {
  EXPECT_EQ(composed(U"e\u0301\U0001F339q\u0301"), U"\u00E9\U0001F339q\u0301");
}

TEST(Unicode, RefusesWhatIsNoUtf8) {
  EXPECT_TRUE(is_utf8("añ字😀"));
  for (const char* bad : {"\xff", "a\xc3", "\xed\xa0\x80", "\xc0\x80"}) EXPECT_FALSE(is_utf8(bad));
  std::string_view text = "\xc3(";
  EXPECT_EQ(take_character(text), U'\uFFFD');
  EXPECT_EQ(text, "(");
  EXPECT_EQ(repaired_utf8("a\xc3(é"), "a\uFFFD(é");
}

}  // namespace
}  // namespace purnel
