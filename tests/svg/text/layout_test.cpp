/*
 * Lays out small pieces of SVG text and compares where the glyphs end up, written as short strings
 * of coordinates. One table of drawings serves two tests: the first lays them out directly, the
 * second writes them back as SVG under a clashing style sheet and expects the same places again.
 * The other tests cover letter case, chunks, reading direction, kerning, hidden letters, family
 * lists and a limit on size.
 */
#include <gtest/gtest.h>

#include "base/error.h"
#include "base/numbers.h"
#include "svg/text.h"
#include "svg/writer.h"

namespace purnel {
namespace {

/// Every letter of the font is 10 wide at this size.
SvgTree drawing(const std::string& content) {
  std::string svg =
      "<svg width='200' height='200' font-family='Liberation Mono' font-size='16.6639'>" + content + "</svg>";
  return SvgTree::build(std::make_shared<const XmlDocument>(XmlDocument::parse(svg)));
}

// Takes the first text in document order and copies it, so that the tree passed in may be a
// temporary.
SvgText text_of(const SvgTree& tree) {
  for (const SvgNode& node : tree.nodes()) {
    if (node.text) return *node.text;
  }
  throw Error("no text");
}

/// Where the glyphs stand, from left to right: "0,0 10,0".
std::string places(const SvgText& text) {
  std::string list;
  for (const PositionedGlyph& glyph : text.glyphs) {
    if (!list.empty()) list += ' ';
    push_number(list, glyph.transform.e, 1);
    list += ',';
    push_number(list, glyph.transform.f, 1);
  }
  return list;
}

// In the first row c stands at 30 + 10 + 2 = 42, and the last two shifts find no letter. Spacing
// after the last letter does not count for an anchor: ab is 24 wide and starts at 100 - 12. With
// nested lengths, the outer 30 spare units are split over two gaps. On the path, 37 long, a letter
// whose middle lies off the line is dropped, so a and f vanish, and g goes on from the path's end.
// In the last row the end of a line uses up a shift too, so c gets the fifth.
const std::pair<std::string, std::string> placed[] = {
    {"<text x='5 30' y='7' dx='1 0 2 9 9' dy='0 1'>abc</text>", "6,7 30,8 42,8"},
    {"<text>\n a <tspan> b</tspan>\n</text>", "0,0 10,0 20,0"},
    {"<text xml:space='preserve'> a\t\n</text>", "0,0 10,0 20,0 30,0"},
    {"<text x='50%' text-anchor='middle' letter-spacing='4'>ab</text>", "88,0 102,0"},
    {"<text text-anchor='end' word-spacing='5'>a b<tspan x='9' y='9'>c</tspan></text>",
     "-35,0 -25,0 -10,0 -1,9"},
    {"<text>a<tspan visibility='hidden'>b</tspan><tspan display='none'>c</tspan>d</text>", "0,0 10,0 20,0"},
    {"<text>a<tspan baseline-shift='2'>b<tspan baseline-shift='3'>c</tspan></tspan>d</text>",
     "0,0 10,-2 20,-5 30,0"},
    {"<text dominant-baseline='text-before-edge'>a</text>", "0,13.9"},
    {"<text dominant-baseline='middle'>a</text>", "0,4.4"},
    {"<text textLength='90'>a<tspan textLength='40'>bc</tspan>d</text>", "0,0 25,0 55,0 80,0"},
    {"<text textLength='40' lengthAdjust='spacingAndGlyphs'>ab</text>", "0,0 20,0"},
    {"<text style='font:italic 700 200%/3 monospace'>ab</text>", "0,0 20,0"},
    {"<text style='font-size:2rem'>ab</text>", "0,0 19.2,0"},
    {"<text direction='rtl' x='50'>ab</text>", "30,0 40,0"},
    {"<text style='text-transform:uppercase'>aß</text>", "0,0 10,0 20,0"},
    {"<path id='p' d='M0 0V20H17' transform='translate(1)'/>"
     "<text x='-10'><textPath href='#p' startOffset='2'>abcdef</textPath>g</text>",
     "1,2 1,12 3,20 13,20 18,20"},
    {"<text>a<textPath href='#lost'>b</textPath></text>", "0,0"},
    {"<text id='t' data-qm-lettering='' dx='0 1 7 7 2'><tspan x='0'>ab</tspan><tspan x='0'/><tspan "
     "x='0'>c</tspan></text>",
     "0,0 11,0 2,0"},
};

TEST(TextLayout, PlacesLetters) {
  for (const auto& [svg, expected] : placed) EXPECT_EQ(places(text_of(drawing(svg))), expected) << svg;
}

// The important font rule would beat an ordinary style attribute, and the plain rules would beat
// presentation attributes, so a property that the writer leaves open to either shows up as a moved
// or changed letter.
TEST(TextLayout, IsWrittenAsTextThatNoRuleChanges) {
  const std::string rules =
      "<style>* { font: bold 3px serif !important; letter-spacing: 9px; text-anchor: end;"
      " white-space: normal; text-transform: capitalize; baseline-shift: 5px; transform: scale(2) }</style>";
  // The writer is told of the same sheet that its text is then put under.
  StyleGuard guard(XmlDocument::parse(rules));
  for (const auto& [svg, expected] : placed) {
    SvgTree tree = drawing(svg);
    SvgText copy = text_of(drawing(rules + svg_text(tree, {"paint-", guard})));
    EXPECT_EQ(places(copy), expected) << svg;
    EXPECT_EQ(copy.characters, text_of(tree).characters);
    EXPECT_EQ(copy.glyphs.at(0).font->face().file, text_of(tree).glyphs.at(0).font->face().file) << svg;
    EXPECT_EQ(copy.outlines.size(), text_of(tree).outlines.size()) << svg;
  }
}

// A word runs on through its tspans, so the s does not start a new one, and capitalize leaves the
// D as it is.
TEST(TextLayout, ShowsTheCapitalsThatAStyleAsksFor) {
  auto shown = [](const std::string& transform) {
    return text_of(drawing("<text style='text-transform:" + transform +
                           "'>old <tspan>mcDonald</tspan><tspan>s</tspan> éclair</text>"))
        .characters;
  };
  EXPECT_EQ(shown("uppercase"), U"OLD MCDONALDS ÉCLAIR");
  EXPECT_EQ(shown("lowercase"), U"old mcdonalds éclair");
  EXPECT_EQ(shown("capitalize"), U"Old McDonalds Éclair");
}

// A chunk has a slot for each letter and one more for its end, hence 0 for the empty line, then 1,
// 2, 0 and 3, 0.
TEST(TextLayout, KeepsEmptyLinesAndNumbersShiftsByChunk) {
  SvgText text = text_of(drawing(
      "<text dx='1 2 3'><tspan y='0'/><tspan y='5'>a<tspan>b</tspan></tspan><tspan y='9'>c</tspan></text>"));
  ASSERT_EQ(text.chunks.size(), 3u);
  EXPECT_EQ(text.chunks[1].spans.size(), 2u);
  EXPECT_EQ(text.dx, (std::vector<double>{0, 1, 2, 0, 3, 0}));
}

// Glyphs are listed from left to right, while start is the place in the text. The second shift
// goes to the Hebrew letter read first, at 1, and carries on to the one at 2, though that stands
// left of it.
TEST(TextLayout, SetsHebrewFromTheRightAndMovesItAsItIsRead) {
  SvgText text = text_of(drawing("<text font-family='Liberation Sans' dy='0 5'>aאב</text>"));
  std::vector<std::pair<std::size_t, double>> order;
  for (const PositionedGlyph& glyph : text.glyphs) order.emplace_back(glyph.start, glyph.transform.f);
  EXPECT_EQ(order, (decltype(order){{0, 0}, {2, 5}, {1, 5}}));
}

TEST(TextLayout, KernsAcrossColoursUnlessToldNotTo) {
  auto second = [](const std::string& rest) {
    return text_of(drawing("<text font-family='sans-serif' " + rest + "</text>")).glyphs.at(1).transform.e;
  };
  EXPECT_EQ(second(">A<tspan fill='red'>V</tspan>"), second(">AV"));
  EXPECT_GT(second("style='font-kerning:none'>AV"), second(">AV") + 1);
}

TEST(TextLayout, HiddenLettersHaveNoOutlineAndNoBounds) {
  EXPECT_EQ(drawing("<text>a<tspan visibility='hidden'>b</tspan></text>").bounding_box().value(),
            drawing("<text>a</text>").bounding_box().value());
}

// Quotes keep a comma inside a name and make serif an ordinary family; without them it is the
// generic one, in capitals too.
TEST(TextLayout, ReadsFamilyLists) {
  EXPECT_EQ(parse_font_family_list(R"( 'a, \'b',Source  Sans 3, \31 942\ x ,"serif", SERIF)"),
            (std::vector<FontFamily>{{"a, 'b"}, {"Source Sans 3"}, {"1942 x"}, {"serif"}, {"serif", true}}));
}

// The text and its nine uses come to 200,000 letters, which count although they are hidden.
TEST(TextLayout, RefusesMoreThanAMachineCouldSew) {
  std::string svg = "<text id='t' visibility='hidden'>" + std::string(20'000, 'a') + "</text>";
  for (int i = 0; i < 9; ++i) svg += "<use href='#t'/>";
  EXPECT_THROW(drawing(svg), Error);
}

}  // namespace
}  // namespace purnel
