/*
 * Checks that lettering drawn in one SVG path together with a large area is read as a separate
 * satin object, while both keep sharing that path in the text. Small drawings in mm are parsed,
 * and the resulting objects are compared with the kind, settings and number of rings expected. The
 * first test also sends the split path through write-back, transformation and a second reading.
 */
#include <gtest/gtest.h>

#include "document/editing/transform_objects.h"
#include "document/writing/write_back.h"

namespace purnel {
namespace {

/// In mm.
Document drawing(const std::string& content) {
  return document_from_svg("<svg width='80mm' height='80mm' viewBox='0 0 80 80'>" + content + "</svg>", "");
}

const std::string icon = "M0 20h60v30h-60z";
const std::string word =
    "M10 5h.8v6.2h4v-6.2h.8v7h-5.6zM17 5h.8v6.2h5v-6.2h.8v7h-6.6zM25 5h.8v6.2h4v-6.2h.8v7h-5.6z";
const std::string joined_word =
    "M5 5h14.2v8h-.6v-7.4h-2.8v7.4h-.6v-7.4h-2.8v7.4h-.6v-7.4h-2.8v7.4h-.6v-7.4h-2.8v7.4h-.6z";

TEST(WordsBesideAreas, AreSatinAndStayOnePathInTheText) {
  for (const std::string& letters : {word, joined_word}) {
    const std::string logo = "<path id='logo_border_stop' d='" + icon + letters + "'/>";
    Document document = drawing(logo + "<path id='last' d='M0 60h60v10h-60z'/>");
    // The same checks run after reading, after the first write-back and after a second reading.
    // The two matrices between the last rounds, a quarter turn at double size and a quarter turn
    // back at half size, multiply to the identity, so the path text must come out unchanged.
    for (int time = 0; time < 3; ++time) {
      ASSERT_EQ(document.objects.size(), 3U);
      const DesignObject &first = document.objects[0], &rest = document.objects[1];
      EXPECT_EQ(first.params.kind, StitchKind::Satin);
      EXPECT_FALSE(first.params.border || first.params.stop);
      EXPECT_EQ(rest.params.kind, StitchKind::Fill);
      EXPECT_TRUE(rest.params.border && rest.params.stop);
      EXPECT_EQ(rest.outline.rings.size(), 1U);
      EXPECT_NE(document.source.find(icon + letters), std::string::npos) << document.source;
      if (time == 0) sync_source(document);
      if (time == 1) {
        transform_objects(document, {0}, {0, 2, -2, 0, 0, 0});
        transform_objects(document, {0}, {0, -.5, .5, 0, 0, 0});
        sync_source(document);
        document = document_from_svg(document.source, "");
      }
    }
  }
}

TEST(WordsBesideAreas, TakeShortOnesOnTheirLineAlong) {
  const std::string short_word = "M38 5h.8v6.2h4v-6.2h.8v7h-5.6zM45 5h.8v6.2h4v-6.2h.8v7h-5.6z";
  const Document document = drawing("<path d='" + icon + word + short_word + "'/>");
  ASSERT_EQ(document.objects.size(), 2U);
  // Three rings come from the word and two from the short one, which starts 7.4 mm further right
  // on the same line.
  EXPECT_EQ(document.objects[0].outline.rings.size(), 5U);
}

TEST(WordsBesideAreas, StayWithThemWhereTheyAreNoneOrAFillIsAskedFor) {
  // Four plain bars of equal size, which must not pass for letters.
  const std::string panes = "M10 5h.8v7h-.8zM14 5h.8v7h-.8zM18 5h.8v7h-.8zM22 5h.8v7h-.8z";
  for (const std::string& content :
       {"<path d='" + icon + panes + "'/>", "<path id='logo_fill' d='" + icon + word + "'/>"}) {
    const Document document = drawing(content);
    ASSERT_EQ(document.objects.size(), 1U) << content;
    EXPECT_EQ(document.objects[0].params.kind, StitchKind::Fill) << content;
  }
}

}  // namespace
}  // namespace purnel
