/*
 * Checks which thread is named for a colour, the order of the thread charts, and the reading of a
 * chart's text. A colour that matches a thread exactly is looked for in other ranges before the
 * nearest thread of the chosen range is taken.
 */
#include "params/threads/threads.h"

#include <gtest/gtest.h>

#include "params/threads/chart_text.h"
#include "params/threads/thread_palettes.h"

namespace purnel {
namespace {

// Writes brand, name and code, with "-" for a thread that has no code.
std::string text_of(const ThreadMatch& match) {
  return std::string(match.brand) + "/" + std::string(match.name) + "/" +
         std::string(match.code.value_or("-"));
}

TEST(Threads, NamesTheThreadOfAColour) {
  using Kind = ThreadRange::Kind;
  struct Case {
    ThreadRange range;
    Rgb colour;
    std::string_view expected;
  };
  // There are 21 charts, so index 21 is just past the last one, and that case falls back to
  // Brother.
  const Case cases[] = {
      {{Kind::Brother}, {0x0e, 0x1f, 0x7c}, "Brother/Prussian Blue/007"},
      {{Kind::Brother}, {0, 0, 0}, "Brother/Black/900"},
      {{Kind::Brother}, {0xff, 0xc8, 0xc8}, "Brother/Flesh Pink/-"},
      {{Kind::Brother}, applique_cloth, "Brother/Applique/-"},
      {{Kind::Brother}, {0xff, 0xff, 0x17}, "Janome/Yellow/204"},  // exact elsewhere beats near
      {{Kind::Brother}, {0x0e, 0x1f, 0x7d}, "Brother/Prussian Blue/007"},
      {{Kind::Janome}, {0, 0, 0}, "Janome/Black/002"},
      {{Kind::Janome}, {1, 0, 0}, "Janome/Black/002"},
      {{Kind::Chart, 21}, {0x0e, 0x1f, 0x7d}, "Brother/Prussian Blue/007"},
  };
  for (const Case& c : cases) EXPECT_EQ(text_of(thread_for_colour(c.range, c.colour)), c.expected);
}

TEST(Threads, ChartsInTheirOrder) {
  ASSERT_EQ(thread_charts().size(), 21u);
  EXPECT_EQ(thread_charts()[0].name, "Anchor");
  EXPECT_EQ(thread_charts()[18].name, "Sulky Polyester");
}

TEST(Threads, ChartColoursAreNeitherRoundNorGivenTwice) {
  std::vector<ThreadColour> threads = parse_palette_text(
      "# Chart\r\n"
      "1\tSnow White\tFFFFFF\r\n"
      "\n"
      "2\tRed\t +ff0000 \tmore\n"
      "3\tSand\tE6E8F1\n"
      "4\tSand\te6e8f1\n"
      "5\tNo colour\t\n"
      "6\tNo tab FFFFFF\n"
      "7\tBad\tzz0000\n"
      "8\tSign\t-\n"
      "9\tToo long\t1FFFFFFFF");
  std::string text;
  for (const ThreadColour& thread : threads)
    text += thread.code + thread.name + hex_text(thread.colour) + " ";
  // Pure white and pure red are moved by one step in blue, and so is the second Sand, whose colour
  // was already taken. Lines without a tab before the colour, or without a readable colour, are
  // left out.
  EXPECT_EQ(text, "1Snow White#fffffe 2Red#ff0001 3Sand#e6e8f1 4Sand#e6e8f2 ");
}

}  // namespace
}  // namespace purnel
