#include "document/editing/edit_lettering.h"

#include <gtest/gtest.h>

#include "document/attributes/edited_path.h"
#include "document/editing/add_lettering.h"
#include "document/editing/hand_stitches.h"
#include "document/editing/lettering_to_outlines.h"
#include "document/editing/shape_to_path.h"
#include "document/editing/swap_text.h"
#include "document/editing/transform_objects.h"
#include "document/lettering/layout.h"
#include "document/lettering/letter_boxes.h"
#include "document/lettering/option_text.h"
#include "document/lettering/read_lettering.h"
#include "document/markup/elements.h"
#include "document/markup/parse.h"
#include "document/reading/reload.h"
#include "document/writing/write_back.h"
#include "geom/segment.h"
#include "support/error_of.h"
#include "support/letterings.h"

namespace purnel {
namespace {

constexpr Rgb teal{0, 128, 128};
const std::string with_style = "<style/>";  // makes every edit read the whole design again

Lettering saying(const std::string& text, const std::string& options = "") {
  return parse_lettering_attr("font=Liberation Sans;size=10;" + options, text, teal, StitchKind::Satin);
}

/// The lettering is object 0; after it come a second one, and a square.
Document lettered(const Lettering& lettering, const std::string& content = "") {
  Document document = design_of(content + "<rect width='9' height='9'/>");
  add_lettering(document, lettering, {20, 30});
  add_lettering(document, saying("other", "arc=30"), {20, 60});
  std::ranges::rotate(document.objects, document.objects.begin() + 1);
  sync_source(document);
  return document;
}

double farthest_move(const Shape& from, const Shape& to, const Transform& transform = {}) {
  EXPECT_EQ(from.size(), to.size());
  double farthest = 0;
  for (std::size_t i = 0; i < from.size(); ++i) {
    for (Point point : from[i]) farthest = std::fmax(farthest, distance_to_ring(transform(point), to.at(i)));
  }
  return farthest;
}

TEST(EditLettering, ComesToTheSameInPlaceAsByReadingAll) {
  Document quick = lettered(saying("Hi", "hscale=120")),
           thorough = lettered(saying("Hi", "hscale=120"), with_style);
  for (const Lettering& wanted : {saying("Two\nlines", "vscale=50"), saying("Arch", "arc=20"),
                                  saying("Bowl", "arc=-20"), saying("Hi")}) {
    const Point* untouched = quick.objects[2].outline.rings[0].data();
    std::uint64_t generation = quick.design_generation;
    edit_lettering(quick, 0, wanted);
    edit_lettering(thorough, 0, wanted);
    EXPECT_EQ(quick.objects[2].outline.rings[0].data(), untouched);
    EXPECT_NE(quick.design_generation, generation);
    EXPECT_EQ(quick.id_counter, thorough.id_counter);
    EXPECT_EQ(quick.objects[0].outline.rings, thorough.objects[0].outline.rings);
    for (std::size_t i : {0, 1}) {
      EXPECT_EQ(object_lettering(quick, i), object_lettering(thorough, i));
      EXPECT_EQ(glyph_outlines(quick, i, {}).back().corners, glyph_outlines(thorough, i, {}).back().corners);
    }
    EXPECT_EQ(object_lettering(quick, 0)->text, wanted.text);

    auto read_anew = parse_svg_tree(as_bytes(quick.source));
    for (const DesignObject& object : quick.objects) {
      EXPECT_EQ(object.source.element, read_anew->find(object.id)->element);
      EXPECT_EQ(quick.tree->find(object.id)->element, object.source.element);
      EXPECT_EQ(quick.tree->parent_frame(object.source.element),
                read_anew->parent_frame(object.source.element));
    }
  }
  // Of all those scales and guides nothing is left.
  EXPECT_LT(distance(outline_middle(quick.objects[0]), {200, 300}), 5);
  Box box = page_box(quick, 0), plain = page_box(lettered(saying("Hi")), 0);
  EXPECT_LT(distance(box.max - box.min, plain.max - plain.min), 0.001);
  EXPECT_EQ(quick.source.find("<path"), quick.source.rfind("<path"));
}

TEST(EditLettering, ReadsAllAgainUnlessTheTextStandsAlone) {
  const std::string text = layout_lettering(saying("Hi"), "name", "");
  const std::pair<std::string, bool> cases[] = {{"<g><g>" + text + "</g></g>", true},
                                                {"<g class='a'>" + text + "</g>", false},
                                                {"<g style='CLIP-PATH: url(#c)'>" + text + "</g>", false},
                                                {"<a>" + text + "</a>", false},
                                                {text + "<defs/>", false}};
  for (const auto& [content, in_place] : cases) {
    Document document = design_of(content);
    sync_source(document);
    EXPECT_EQ(text_stands_alone(document, 0), in_place) << content;
    edit_lettering(document, 0, saying("Ho"));
    EXPECT_EQ(object_lettering(document, 0).value().text, "Ho");
  }
}

TEST(EditLettering, LeavesTheGuidesOfASavedDesignAlone) {
  Document document = design_of(layout_lettering(saying("Hi"), "first", "") +
                                layout_lettering(saying("other", "arc=30"), "second", "qm-arc-1"));
  const Shape before = document.objects.at(1).outline.rings;
  edit_lettering(document, 0, saying("Hi", "arc=-10"));
  edit_source(document, {});
  EXPECT_LT(farthest_move(before, document.objects.at(1).outline.rings), 0.01);
}

TEST(EditLettering, HoldsAmongStyleRulesAsDoItsOutlines) {
  Document document = lettered(saying("Hi"),
                               "<style>text{font-size:3px}path{fill:none;stroke:red}"
                               "g,path,text{transform:scale(2)}</style>");
  edit_lettering(document, 0, saying("HE"));
  Box box = page_box(document, lettering_to_outlines(document, 0));
  EXPECT_NEAR(box.max.y - box.min.y, 10, 0.01);
  EXPECT_EQ(document.objects.size(), 3u);
  for (const DesignObject& object : document.objects) EXPECT_TRUE(object.outline.is_area());
}

TEST(EditLettering, FailsWithoutHarm) {
  for (const std::string& content : {std::string(), with_style}) {
    Document document = lettered(saying("Hi"), content);
    const std::string source = document.source;
    const std::uint64_t uid = document.objects[0].uid;
    auto error = [&](std::size_t index, const char* text) {
      return error_of([&] { edit_lettering(document, index, saying(text)); });
    };
    EXPECT_EQ(error(0, " \n"), "lettering can't be empty; delete the object instead");
    EXPECT_EQ(error(3, "a"), "no object 3");
    EXPECT_EQ(error(2, "a"), "that object isn't lettering");
    EXPECT_EQ(error(0, "\u200D"), "the font draws nothing for that text");
    EXPECT_EQ(document.source, source);
    EXPECT_EQ(document.objects[0].uid, uid);
  }
}

TEST(ScaledLettering, TakesTheScaleIntoItsOptionsWhereTheyCanSayIt) {
  struct Case {
    Transform transform;
    double size, hscale;
  };
  const Case cases[] = {{{2, 0, 0, 2, 5, 9}, 20, 120}, {{0, 3, -3, 0, 0, 0}, 30, 120},
                        {{-1, 0, 0, 2, 0, 0}, 20, 60}, {{10, 0, 0, 1, 0, 0}, 10, 120},
                        {{2, 0, 1, 2, 0, 0}, 10, 120}, {{0.05, 0, 0, 0.05, 0, 0}, 10, 120}};
  for (const std::string& content : {std::string(), with_style}) {
    for (const auto& [transform, size, hscale] : cases) {
      Document document = lettered(saying("HIT", "hscale=120;spacing=0"), content);
      const Shape before = document.objects[0].outline.rings;
      transform_objects(document, {0}, transform);
      EXPECT_NEAR(object_lettering(document, 0)->size, size, 1e-3);
      EXPECT_NEAR(object_lettering(document, 0)->hscale, hscale, 1e-3);
      EXPECT_LT(farthest_move(before, document.objects[0].outline.rings, transform), 0.1);
      transform_objects(document, {0}, *transform.inverse());
      EXPECT_LT(farthest_move(before, document.objects[0].outline.rings), 0.1);
    }
  }
}

TEST(ScaledLettering, KeepsStitchesPlacedByHand) {
  Document document = lettered(saying("H"));
  set_object_edited(document, 0, parse_edited_path("0,0 100,0"));
  std::uint64_t generation = document.design_generation;
  set_object_edited(document, 0, parse_edited_path("0,0 100,0"));
  set_object_edited(document, 1, nullptr);
  EXPECT_EQ(document.design_generation, generation);

  transform_objects(document, {0}, {2, 0, 0, 2, 0, 0});
  EXPECT_EQ(document.objects[0].edited->text, "0,0 200,0");
  EXPECT_EQ(object_lettering(document, 0)->size, 10);
}

TEST(LetteringToOutlines, LeavesAPathThatIsSewnTheSame) {
  Document document = lettered(saying("Hello"));
  document.objects[0].params.angle = 33;
  document.objects[2].params.angle = 44;
  set_object_edited(document, 0, parse_edited_path("0,0 100,0;stop 0,50 100,50"));
  const DesignObject letters = document.objects[0];

  std::vector<std::size_t> indices = outline_lettering_targets(document, {0, 9, 1, 0, 2});
  ASSERT_EQ(indices.size(), 4u);
  EXPECT_EQ(indices[0], indices[2]);
  sync_source(document);
  EXPECT_EQ(document.objects.size(), 3u);
  EXPECT_TRUE(document.lettering_ids.empty());
  EXPECT_EQ(document.objects[indices[3]].params.angle, 44);

  const DesignObject& outlines = document.objects[indices[0]];
  EXPECT_TRUE(outlines.id.starts_with("Hello_outlines_")) << outlines.id;
  EXPECT_NE(outlines.id.find("txt=Hello"), std::string::npos);
  EXPECT_LT(farthest_move(letters.outline.rings, outlines.outline.rings), 0.01);
  EXPECT_EQ(outlines.outline.fill_rule, FillRule::EvenOdd);
  EXPECT_EQ(outlines.params.angle, 33);
  EXPECT_EQ(outlines.params.kind, StitchKind::Satin);
  EXPECT_EQ(outlines.thread_rgb, teal);
  EXPECT_EQ(outlines.edited->stops, letters.edited->stops);
  EXPECT_LT(farthest_move(edited_rings_shifted(*letters.edited, letters.origin),
                          edited_rings_shifted(*outlines.edited, outlines.origin)),
            0.1);
  EXPECT_EQ(error_of([&] { lettering_to_outlines(document, 0); }), "that object isn't lettering");
}

TEST(LetteringToOutlines, CutsNoHolesWhereLettersOverlap) {
  Document document = lettered(saying("HH", "spacing=-3"));
  EXPECT_EQ(document.objects.at(lettering_to_outlines(document, 0)).outline.fill_rule, FillRule::NonZero);
}

TEST(LetteringToOutlines, ComesBeforeANewOutline) {
  Document document =
      design_of("<g id='layer'><g><text id='" + lettering_id("text", "font=Liberation Sans", "H") +
                "' y='9'>H</text></g></g>");
  set_plain_path(document, 0, parse_svg_path_data("M0 0h50v50z"));
  ASSERT_EQ(document.objects.size(), 1u);
  EXPECT_TRUE(document.objects[0].id.starts_with("text_outlines_"));
  EXPECT_LT(farthest_move({{{0, 0}, {50, 0}, {50, 50}}}, document.objects[0].outline.rings), 0.01);
}

}  // namespace
}  // namespace purnel
