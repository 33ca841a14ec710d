/*
 * Checks that SVG text becomes a single object to sew and that the reader leaves a note where the
 * sewn result will differ from the drawing. The first test looks at the object itself, its kind,
 * colour, outline and size. The second pairs drawings with the words expected in their one note,
 * or with no words where the reader must stay silent.
 */
#include <gtest/gtest.h>

#include "document/document.h"
#include "document/reading/objects.h"

namespace purnel {
namespace {

Document design(const std::string& content) {
  return document_from_svg("<svg width='99mm' height='99mm' viewBox='0 0 99 99'>" + content + "</svg>",
                           "text");
}

TEST(TextObjects, AreOneAreaInTheColourOfTheFirstLetter) {
  Document document = design(
      "<text id='name_satin' font-family='Liberation Sans' font-size='20' fill='blue' stroke='red'>"
      "<tspan fill='#010203'>H</tspan>H</text>");
  ASSERT_EQ(document.objects.size(), 1u);
  const DesignObject& object = document.objects[0];
  EXPECT_EQ(object.params.kind, StitchKind::Satin);
  EXPECT_EQ(hex_text(object.thread_rgb), "#010203");
  // Each H is one closed ring. The red stroke adds no object of its own.
  EXPECT_EQ(object.outline.rings.size(), 2u);
  Box box = *extent_of(document.objects);
  // The font size of 20 mm is 200 tenths for an em of 2048 units, of which a capital H takes 1409,
  // so about 137.6.
  EXPECT_NEAR(box.max.y - box.min.y, 200.0 * 1409 / 2048, 0.01);
  EXPECT_TRUE(document.notes.empty());
}

TEST(TextObjects, SayWhatWillNotLookAsDrawn) {
  // Both texts in the first case lack the same font, yet one note must do. Silence is expected for
  // text that is hidden, skipped, blank or beside the page, and where a generic family can stand
  // in for the lost one.
  const std::pair<std::string, std::string> cases[] = {
      {"<text font-family='Lost, Gone'>a</text><text font-family='Lost'>b</text>",
       "The font \"Lost\" isn't installed"},
      {"<text font-family='Liberation Sans'>a\U0010FFF0</text>", "has no \"\U0010FFF0\"; a box is sewn"},
      {"<text id='hide=1'>a\U0010FFF0</text>", ""},
      {"<text fill='none' stroke='red'>a</text>", "text has only a stroke"},
      {"<text>" + std::string(700, 'B') + "</text>", "more text than can be sewn"},
      {"<flowRoot><flowPara>a</flowPara></flowRoot>", "text flows in a frame"},
      {"<flowRoot><flowPara> </flowPara></flowRoot><text>a</text>", ""},
      {"<g display='none'><flowRoot><flowPara>a</flowPara></flowRoot></g>", ""},
      {"<switch><flowRoot><flowPara>a</flowPara></flowRoot><text>a</text></switch>", ""},
      {"<text font-family='Lost, serif'>a</text>", ""},
      {"<text font-family='Lost'><tspan font-family='serif'>a</tspan> <tspan "
       "visibility='hidden'>a</tspan></text>",
       ""},
      {"<text id='a_skip' font-family='Lost'>a</text>", ""},
      {"<rect width='9' height='9'/><text x='200' font-family='Lost'>beside the page</text>", ""}};
  for (const auto& [svg, words] : cases) {
    std::vector<std::string> notes = design(svg).notes;
    // Without expected words there must be no note at all, so the loop below has nothing to
    // compare.
    ASSERT_EQ(notes.size(), words.empty() ? 0u : 1u) << svg;
    for (const std::string& note : notes) EXPECT_NE(note.find(words), note.npos) << note;
  }
}

}  // namespace
}  // namespace purnel
