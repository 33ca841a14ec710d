#include "document/lettering/layout.h"

#include <gtest/gtest.h>

#include "document/editing/add_lettering.h"
#include "document/lettering/letter_boxes.h"
#include "document/lettering/option_text.h"
#include "document/lettering/read_lettering.h"
#include "support/letterings.h"

namespace purnel {
namespace {

Lettering sans(const std::string& options, const std::string& text, const std::string& guide = "") {
  Lettering lettering = parse_lettering_attr("font=Liberation Sans;like=sans;size=10;" + options, text,
                                             {255, 0, 128}, StitchKind::Satin);
  if (!guide.empty()) lettering.path = parse_svg_path_data(guide);
  return lettering;
}

Document shown(const Lettering& lettering) {
  return design_of(layout_lettering(lettering, "name_satin", "qm-arc-1"));
}

TEST(LetteringLayout, WritesWhatTheOptionsSay) {
  const std::string line = "M0 0L1000 0";
  const std::string square = "M0 0H250V250H0Z";
  const std::pair<Lettering, std::string> cases[] = {
      {sans("arc=0.49", "A\r\nB&"),
       R"(fill="#ff0080" text-anchor="middle"><tspan x="0" y="-2.5">A</tspan><tspan x="0" y="12.5">B&amp;</tspan></text>)"},
      {sans("", "A\n\rB"), R"(<tspan x="0" y="5"></tspan>)"},
      {sans("hscale=120", "A"), R"-(<text id="a" transform="scale(1.2 1)" xml:space)-"},
      {sans("hscale=120", "A", line), R"(<text id="a" xml:space)"},
      {sans("kern=1:0.5,1:7", "ABC"), R"( dx="0 0.5" )"},
      {sans("kern=9:1", "AB"), R"( dx="0 0 0" )"},
      {sans("arc=30", "A"),
       R"(<path id="g" d="M -30 30 A 30 30 0 0 1 30 30" fill="none" stroke="none"/><text)"},
      {sans("arc=-20", "A"), R"(d="M -20 -20 A 20 20 0 0 0 20 -20")"},
      {sans("arc=9;align=right;case=upper", "a\nb"),
       R"(<textPath href="#g" startOffset="100%">A</textPath>)"},
      {sans("offset=0.3;flip=1", "A", line), R"(d="M100 0 L0 0" fill)"},
      {sans("offset=0.3;end=0.2", "A", line), R"(startOffset="30%")"},
      {sans("offset=0.3;end=0.4", "A", line), R"( data-qm-path="M0 0 L100 0" )"},
      {sans("offset=0.75;end=0.25", "A", square), R"(d="M0 25 L0 0 L25 0" data-qm-path)"},
      {sans("offset=0.5;end=0.5", "A", square), R"(d="M25 25 L0 25 L0 0 L25 0 L25 25" data-qm-path)"}};
  for (const auto& [lettering, part] : cases) {
    std::string svg = layout_lettering(lettering, "a", "g");
    EXPECT_NE(svg.find(part), svg.npos) << svg << "\n" << part;
  }
}

TEST(LetteringLayout, ReadsBackAsItWas) {
  for (const Lettering& lettering :
       {sans("align=left;kern=3:1;link=j2", " a \n\n<b>"), sans("arc=40", "Arc"),
        sans("flip=1;offset=0.25;end=0.75", "Way", "M0 0C200 -300 800 -300 1000 0")}) {
    EXPECT_EQ(object_lettering(shown(lettering), 0), lettering) << lettering.text;
  }
}

TEST(LetteringLayout, MakesCapitalsAsTallAsItsSize) {
  for (std::string font :
       {"Liberation Sans", "Liberation Serif;bold=0", "Liberation Mono;italic=1", "Lost"}) {
    Box box = page_box(shown(sans("font=" + font, "H")), 0);
    EXPECT_NEAR(box.min.y, -5, 0.002) << font;
    EXPECT_NEAR(box.max.y, 5, 0.002) << font;
  }
}

TEST(LetteringLayout, KeepsLettersInPlaceBeforeTrailingBlanks) {
  for (std::string options : {"", "align=right", "align=left", "arc=30"}) {
    EXPECT_NEAR(page_box(shown(sans(options, "HI \t ")), 0).min.x,
                page_box(shown(sans(options, "HI")), 0).min.x, 0.005)
        << options;
  }
}

TEST(LetterBoxes, AreThereOnlyWhereLettersHaveARule) {
  Document document = template_document();
  add_lettering(document, sans("", "HH"), {0, -20});
  add_lettering(document, sans("link=j3;spacing=1", "H H\nH"), {0, 20});
  document.objects[1].params.letters = {{2, LetterJoin::Trim}, {2, LetterJoin::Run}, {99, LetterJoin::Run}};
  LetterGlyphs glyphs = lettering_glyph_sizes(document);
  ASSERT_EQ(glyphs.size(), 1u);
  const std::vector<LetterBox>& boxes = glyphs.at(1);
  ASSERT_EQ(boxes.size(), 4u);
  for (std::size_t i = 0; i < boxes.size(); ++i) {
    EXPECT_EQ(boxes[i].join, i == 2 ? std::optional(LetterJoin::Trim) : std::nullopt);
    EXPECT_EQ(boxes[i].near_join, LetterJoin::Jump);
    EXPECT_EQ(boxes[i].near_distance, 30);
  }
  EXPECT_NEAR(boxes[1].corners[0].x - boxes[0].corners[1].x, 10, 0.01);
  for (Point point : document.objects[1].outline.rings.front()) {
    const auto& [top_left, top_right, bottom_right, bottom_left] = boxes[0].corners;
    EXPECT_TRUE(point.x > top_left.x && point.x < bottom_right.x && point.y > top_right.y &&
                point.y < bottom_left.y);
  }

  document.objects[0].params.letters = {{0, LetterJoin::Run}};
  EXPECT_FALSE(lettering_glyph_sizes(document).at(0).at(0).near_join);
}

}  // namespace
}  // namespace purnel
