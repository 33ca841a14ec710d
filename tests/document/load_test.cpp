/*
 * Reads short SVG texts into designs and checks what comes out: the middle, the order and identity
 * of the objects, pictures, hand-placed stitches, and the errors for text that can't be read.
 * Points of a design are in units of 0.1 mm, so 100 mm of page are 1000. Some tests hand a
 * design's own text to replace_source to see what lasts through a second reading. The last test
 * calls parse_svg_tree directly, whose messages differ from those of load.
 */
#include <gtest/gtest.h>

#include "base/error.h"
#include "document/document.h"
#include "document/markup/parse.h"
#include "document/reading/image_slots.h"
#include "document/reading/reload.h"

namespace purnel {
namespace {

Document load(const std::string& text) {
  return document_from_svg(text, "test");
}

// Keeps order and repeated ids, with an empty string for a shape without an id, so that one
// comparison checks count, order and names.
std::vector<std::string> ids_of(const Document& document) {
  std::vector<std::string> ids;
  for (const DesignObject& object : document.objects) ids.push_back(object.id);
  return ids;
}

using Ids = std::vector<std::string>;

TEST(Load, TheMiddleIsRoundedAwayFromZeroWhateverTheLastBit) {
  // From 100 to 301 in units of 0.1 mm.
  for (const char* unit : {"mm", "cm", "in"}) {
    // 100 mm in each unit, so one step of the viewBox is 0.1 mm. to_string rounds the inches to
    // 3.937008, which puts the scale off by a hair.
    double page = unit == std::string("mm") ? 100 : unit == std::string("cm") ? 10 : 100 / 25.4;
    Document document =
        load("<svg width='" + std::to_string(page) + unit + "' height='" + std::to_string(page) + unit +
             "' viewBox='0 0 1000 1000'><rect x='100' y='-301' width='201' height='201'/></svg>");
    // (100 + 301) / 2 is 200.5 and (-301 - 100) / 2 is -200.5; dropping the fraction would give
    // 200 and -200.
    EXPECT_EQ(document.center, (Point{201, -201})) << unit;
  }
}

TEST(Load, EmptyDesigns) {
  EXPECT_EQ(load("<svg/>").center, Point{});
  Document blank = template_document();
  EXPECT_EQ(blank.center, (Point{500, 500}));
  EXPECT_EQ(blank.name, "untitled");
  EXPECT_EQ(blank.source.size(), 103U);
}

TEST(Load, PicturesAreSetAside) {
  // Of the two addresses of a, the embedded href wins over xlink:href. The slot number that b
  // brings along has to go, or b would claim the picture of a.
  Document document = load(
      "<svg xmlns:xlink='x' width='100mm' height='100mm' viewBox='0 0 100 100'>"
      "<image id='a' href='data:image/png;base64,AA' xlink:href='b.png' width='10' height='20'/>"
      "<image id='b' data-purnel-source-slot='0'/></svg>");
  // The slot takes the place of href, and the removed xlink:href leaves two spaces behind.
  EXPECT_EQ(document.source,
            "<svg xmlns:xlink='x' width='100mm' height='100mm' viewBox='0 0 100 100'>"
            "<image id='a' data-purnel-source-slot=\"0\"  width='10' height='20'/><image id='b' /></svg>");
  ASSERT_EQ(document.image_sources->size(), 1U);
  EXPECT_TRUE(document.image_sources->front().embedded);
  // Nothing is sewn, so the picture's middle is the design's.
  EXPECT_EQ(document.center, (Point{50, 100}));
}

TEST(Load, PicturesKnowWhereTheyLieAndWhetherTheyShow) {
  Document document = load(
      "<svg xmlns='http://www.w3.org/2000/svg' width='100mm' height='100mm' viewBox='-50 -50 100 100'>"
      "<g opacity='.5' visibility='hidden' data-locked='true' transform='translate(10)'>"
      "<image id='a' href='a.png' width='50%' height='10' style='opacity:.5;visibility:visible'/>"
      "<image id='qm-photo-3' href='b.png' width='5' height='10'/></g>"
      "<image id='flat' href='c.png' width='5'/><defs><image id='d' href='d.png' width='5' "
      "height='5'/></defs></svg>");
  // "flat" has no height and "d" is only defined, not drawn, so two slots remain.
  std::vector<ImageSlot> slots = image_slots(document);
  ASSERT_EQ(slots.size(), 2U);
  EXPECT_EQ(slots[0].label, "a");
  EXPECT_EQ(slots[0].width, 50);
  // Opacities multiply, .5 * .5, while the picture's own visibility replaces the group's.
  EXPECT_EQ(slots[0].opacity, 0.25F);
  EXPECT_FALSE(slots[0].hidden);
  EXPECT_TRUE(slots[0].locked);
  // The width of 50% is 50 of the viewBox's 100; with the shift of 10 the right edge is at 60 mm.
  // The viewBox's start at -50 doesn't move the origin.
  EXPECT_NEAR(slots[0].corners[2].x, 600, 1e-6);
  EXPECT_NEAR(slots[0].corners[2].y, 100, 1e-6);
  // An id of the generated kind is no label.
  EXPECT_FALSE(slots[1].label);
  EXPECT_TRUE(slots[1].hidden);
}

TEST(Load, PhotosNeedTheirPicture) {
  Document document = load(
      "<svg><image id='i' href='a.png'/><rect id='a_photo' data-purnel-photo='i' width='9' height='9'/>"
      "<rect id='b_photo' data-purnel-photo='gone' width='9' height='9'/></svg>");
  ASSERT_EQ(document.objects.size(), 2U);
  EXPECT_EQ(*document.objects[0].photo->href, "a.png");
  EXPECT_EQ(document.objects[0].params.kind, StitchKind::Photo);
  // A shape whose picture is missing stays an object, just without a photo.
  EXPECT_FALSE(document.objects[1].photo);
}

TEST(Load, CopiesOfOneShapeAreObjectsOfTheirOwn) {
  Document document = load(
      "<svg xmlns='http://www.w3.org/2000/svg'><defs><path d='M0 0H9V9Z'/><g id='two'><path d='M0 0H9V9Z'/>"
      "<path d='M0 0H5V5Z'/></g><path id='leaf' d='M0 0H9V9Z'/></defs>"
      "<use href='#leaf'/><use href='#leaf' x='20'/><use href='#two' y='20'/></svg>");
  EXPECT_EQ(ids_of(document), (Ids{"leaf", "leaf", "", ""}));
  for (std::uint64_t i = 0; i < 4; ++i) EXPECT_EQ(document.objects[i].uid, i);

  // Taking one copy away leaves the others who they are.
  document.removed_parts.insert(key_of(document.objects[0]));
  // The text is the same, so only the removed part makes a difference. Both leaves share an id,
  // yet one goes, and the uids count as if it were still there.
  replace_source(document, document.source);
  ASSERT_EQ(document.objects.size(), 3U);
  for (std::uint64_t i = 0; i < 3; ++i) EXPECT_EQ(document.objects[i].uid, i + 1);
}

TEST(Load, CopiesAreSewnWithTheStitchesOfTheirElement) {
  Document document = load(
      "<svg><defs><path id='a' d='M0 0H9V9Z' data-purnel-stitches='0,0 100,0'/></defs><use href='#a'/>"
      "<use href='#a' x='20'/><use href='#a' transform='rotate(90) scale(2)'/></svg>");
  Ids stitches;
  for (const DesignObject& object : document.objects) stitches.push_back(object.edited->text);
  // Moving a copy doesn't change its stitches, but turning and scaling do: 100,0 doubles to 200,0
  // and turns to 0,200.
  EXPECT_EQ(stitches, (Ids{"0,0 100,0", "0,0 100,0", "0,0 0,200"}));
}

TEST(Load, OrderHandPlacedStitchesAndNames) {
  Document document = load(
      "<svg data-quillomark='hat=1'><g id='g' data-purnel-name=' Rose '><rect id='c' width='9' height='9'/>"
      "<rect id='b_o=2' width='9' height='9' data-purnel-stitches='0,0 5,5'/>"
      "<rect id='a_o=1' width='9' height='9' data-purnel-stitches='0,0 5' "
      "data-purnel-thread='#ff0000;A'/></g></svg>");
  // Numbers after "o=" decide the order, against that of the text; the shape without one comes
  // last.
  EXPECT_EQ(ids_of(document), (Ids{"a_o=1", "b_o=2", "c"}));
  EXPECT_TRUE(document.settings.hat);
  EXPECT_EQ(document.group_names.at("g"), "Rose");
  EXPECT_EQ(document.threads.at("a_o=1").thread->brand, "A");
  // "0,0 5" lacks a coordinate, so it gives no stitches at all.
  EXPECT_FALSE(document.objects[0].edited);
  auto edited = document.objects[1].edited;
  ASSERT_TRUE(edited);

  std::uint64_t generation = document.source_generation;
  replace_source(document, document.source);
  EXPECT_EQ(document.objects[1].edited, edited);
  // Even the same text counts as a new source.
  EXPECT_GT(document.source_generation, generation);
}

TEST(Load, AStrayShapeDoesNotCarryTheDesignAway) {
  Document document = load(
      "<svg width='100mm' height='100mm' viewBox='0 0 100 100'><rect id='a' width='10' height='10'/>"
      "<path id='stray' d='M0 0H5V40000Z'/></svg>");
  EXPECT_EQ(ids_of(document), Ids{"a"});
  // The stray's middle would be 20 m down, at y = 200000, and would pull the design's along if it
  // counted.
  EXPECT_EQ(document.center, (Point{50, 50}));
  EXPECT_EQ(document.notes, Ids{"stray lies more than 10 m from the middle of the page; it's left out."});
}

TEST(Load, WhatIsNoSvgSaysWhy) {
  // Picture sources are read before the whole is parsed, so a broken text with an image fails at
  // the earlier step.
  const std::pair<const char*, const char*> cases[] = {{"<svg><image></svg>", "reading SVG image sources"},
                                                       {"<svg><g></svg>", "parsing SVG"},
                                                       {"", "parsing SVG"}};
  for (auto [text, message] : cases) {
    try {
      load(text);
      ADD_FAILURE() << text;
    } catch (const Error& error) {
      EXPECT_EQ(error.message(), message);
    }
  }
}

TEST(ParseSvgTree, SaysWhichStepFailed) {
  // The last case is the start of a gzip stream with nothing after it.
  const std::pair<const char*, const char*> cases[] = {{"<svg><image></svg>", "sanitizing SVG images"},
                                                       {"<svg><g></svg>", "parsing SVG"},
                                                       {"<svg>image\xff</svg>", "SVG must be UTF-8 XML"},
                                                       {"\x1f\x8b\x08", "decompressing SVG"}};
  for (auto [text, message] : cases) {
    try {
      parse_svg_tree(as_bytes(text));
      ADD_FAILURE() << text;
    } catch (const Error& error) {
      EXPECT_EQ(error.message(), message);
      // The step's message wraps the error beneath it, which must be kept.
      EXPECT_EQ(error.causes().size(), 1U);
    }
  }
}

}  // namespace
}  // namespace purnel
