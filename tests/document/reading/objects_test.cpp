
/*
 * Checks how SVG elements become objects to sew: which are kept, in what order, and with which
 * kind, settings, colours, names and geometry. Most tests parse a small page through `load` and
 * compare one text line per object from `summary`, so that a missing, extra or misplaced object
 * shows as well as a wrong setting. Settings can come from the element's own id, its labels, the
 * groups around it or its stroke width, and the tests fix which of these wins.
 */
#include <gtest/gtest.h>

#include "base/numbers.h"
#include "document/document.h"
#include "document/object_labels.h"
#include "params/text/settings_text.h"

namespace purnel {
namespace {

/// A page in mm with the origin in its corner.
Document load(const std::string& content, const std::string& root_attributes = "") {
  // The viewBox has 100 units on 100 mm, so a unit in the drawings below is 1 mm.
  return document_from_svg(
      "<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink' width='100mm' "
      "height='100mm' viewBox='0 0 100 100' " +
          root_attributes + ">" + content + "</svg>",
      "test");
}

/// One line an object: id, part and settings.
std::vector<std::string> summary(const Document& document) {
  std::vector<std::string> lines;
  for (const DesignObject& object : document.objects) {
    // An element with both fill and stroke gives two objects with the same id. The suffix tells
    // them apart: " outline" for a stroke beside a fill, " line" for a stroke alone.
    std::string line =
        object.id + (object.part == ElementPart::Stroke ? (object.has_fill ? " outline" : " line") : "");
    for (const std::string& token : params_text(object.params)) line += " " + token;
    lines.push_back(line);
  }
  return lines;
}

using Lines = std::vector<std::string>;

TEST(Objects, SettingsComeDownThroughTheGroups) {
  Document document = load(
      "<g id='Flower_a=30_satin'>"
      "  <path id='leaf_a=10' d='M0 0H9V9Z' fill='red' stroke='blue'/>"
      "  <path id='stem_a=20' d='M0 0H9' stroke='blue' fill='none'/>"
      "  <path id='vein_a=20_stroke.run_stroke.s=2' d='M0 0H9V9Z' fill='red' stroke='blue'/>"
      "</g>");
  // Plain settings of an element with a fill belong to the fill, so the leaf's outline keeps the
  // group's a=30 rather than a=10. The stem has no fill, so its a=20 goes to the line. Only a
  // `stroke.` prefix reaches the outline of a filled element, as in the vein.
  EXPECT_EQ(summary(document),
            (Lines{"leaf_a=10 satin a=10", "leaf_a=10 outline satin a=30", "stem_a=20 line satin a=20",
                   "vein_a=20_stroke.run_stroke.s=2 satin a=20",
                   "vein_a=20_stroke.run_stroke.s=2 outline run a=30 s=2"}));
  EXPECT_EQ(document.objects[0].groups, Lines{"Flower_a=30_satin"});
}

TEST(Objects, NamesSetWhatIdsLeaveOpen) {
  const std::string shape = "<path id='a' d='M0 0H9V9Z'/></g>";
  Document document = load("<g id='Leaf_satin-2' data-name='Leaf satin'>" + shape +
                           "<g id='fill1' serif:id='fill a=45'><path id='fill_a_45_s=2' d='M0 0H9V9Z' "
                           "inkscape:label='Vein satin a=30 s=1'/></g>");
  // The second path takes s=2 from its id over s=1 in its label, but a=30 from the label, since
  // a_45 in the id does not set the angle. The label in turn wins over a=45 of the group.
  EXPECT_EQ(summary(document), (Lines{"a satin", "fill_a_45_s=2 fill a=30 s=2"}));
  // Labels lose their settings, so "Vein satin a=30 s=1" shows as "Vein". Below, a path without
  // any name takes that of its group.
  EXPECT_EQ(object_labels(document.objects), (Lines{"a", "Vein"}));
  document = load("<g id='g1' data-name='Bee' inkscape:label='Bee'><path d='M0 0H9V9Z'/></g>");
  EXPECT_EQ(object_labels(document.objects), Lines{"Bee"});
}

TEST(Objects, AnOutlinePaintedBehindItsFillIsSewnFirst) {
  Document document = load(
      "<g style='paint-order:stroke markers'><path id='a' d='M0 0H9V9Z' stroke='blue'/></g>"
      "<path id='b' d='M0 0H9V9Z' stroke='blue' paint-order='markers fill stroke'/>"
      "<path id='c' d='M0 0H9V9Z' stroke='blue' paint-order='markers stroke'/>");
  // The first path inherits its paint order from the group. In the third, fill is not named and
  // therefore follows the stroke, as SVG prescribes for parts left out.
  EXPECT_EQ(summary(document),
            (Lines{"a outline satin", "a fill", "b fill", "b outline satin", "c outline satin", "c fill"}));
}

TEST(Objects, OwnSettingsOfALineStayWithIt) {
  const char* own = "guide=0:0+5:5_via=direct_step=cover_set=agent_letters=1t_keep=1";
  Document document =
      load(std::string("<g id='") + own + "'><path id='x' d='M0 0H9' stroke='red' fill='none'/>" +
           "<path id='a_" + own + "' d='M0 0H9' stroke='red' fill='none'/>" + "<path id='b_" + own +
           "' d='M0 0H9V9Z' stroke='red'/></g>");
  ASSERT_EQ(document.objects.size(), 4U);
  // None of the group's settings reach the line inside it; satin comes from the stroke width
  // alone.
  EXPECT_EQ(params_text(document.objects[0].params), Lines{"satin"});
  Lines all{"satin", "step=cover", "set=agent", "letters=1t", "keep=1", "guide=0:0+5:5", "via=direct"};
  EXPECT_EQ(params_text(document.objects[1].params), all);
  // The last element has a fill and an outline, objects 2 and 3. Its settings stay with the fill,
  // so the outline has none of them.
  EXPECT_EQ(params_text(document.objects[3].params), Lines{"satin"});
}

TEST(Objects, WidthDecidesBetweenSatinAndRun) {
  // The limit lies a little under 1 mm: 2.8 × .35278 = .988 is still satin, .98 is a run.
  // Transforms count, so .5 at double scale is satin. A width in the id replaces the drawn one,
  // contour on a line turns into a run, and blanket holds at any width here.
  const std::pair<const char*, const char*> cases[] = {
      {"<path id='x' d='M0 0H9' stroke='red' stroke-width='1'/>", "satin"},
      {"<path id='x' d='M0 0H9' stroke='red' stroke-width='2.8' transform='scale(.35278)'/>", "satin"},
      {"<path id='x' d='M0 0H9' stroke='red' stroke-width='.98'/>", "run"},
      {"<path id='x' d='M0 0H9' stroke='red' stroke-width='.5' transform='scale(2)'/>", "satin"},
      {"<path id='x_w=0.5' d='M0 0H9' stroke='red' stroke-width='9'/>", "run"},
      {"<path id='x_contour' d='M0 0H9' stroke='red' stroke-width='9'/>", "run"},
      {"<path id='x_blanket' d='M0 0H9' stroke='red' stroke-width='.1'/>", "blanket"}};
  for (auto [element, kind] : cases) {
    Document document = load(element);
    ASSERT_EQ(document.objects.size(), 1U) << element;
    EXPECT_EQ(kind_word(*document.objects[0].params.kind), kind) << element;
    EXPECT_EQ(document.objects[0].satin_by_width, kind == std::string("satin")) << element;
  }
  // Satin that the id asks for isn't marked as chosen by width, although the kind is the same.
  EXPECT_FALSE(load("<path id='x_satin' d='M0 0H9' stroke='red'/>").objects.at(0).satin_by_width);
  // 1 mm is satin however the page is scaled.
  for (double page = 7.3; page < 5000; page *= 1.37) {
    std::string size = plain_number_text(page);
    // A unit is page / 100 mm here, so 100 / page units make 1 mm. The text forms of both numbers
    // may be rounded, which must not push the width below the limit.
    std::string width = plain_number_text(100 / page);
    Document document = document_from_svg("<svg width='" + size + "mm' height='" + size +
                                              "mm' viewBox='0 0 100 100'><path d='M0 0H9' stroke='red' "
                                              "stroke-width='" +
                                              width + "'/></svg>",
                                          "");
    EXPECT_EQ(document.objects.at(0).params.kind, StitchKind::Satin) << page;
  }
}

TEST(Objects, WhatIsNotSewn) {
  Document document = load(
      "<g id='a_skip'><path id='gone' d='M0 0H9V9Z'/></g>"
      "<g id='b_skip_stroke.run'><path id='kept' d='M0 0H9V9Z' stroke='red'/></g>"
      "<path id='clear' d='M0 0H9V9Z' fill-opacity='0' stroke='red'/>"
      "<path id='hidden' d='M0 0H9V9Z' visibility='hidden'/>"
      "<path id='line' d='M0 0H9'/><path id='dot' d='M0 0Z' stroke='red'/>"
      "<defs><path id='s' d='M0 0H9V9Z'/></defs><image id='i' width='9' height='9'/>");
  // A fill marked skip disappears when nothing else of its element is sewn, but stays in the list
  // as "kept skip" beside an outline that is. The transparent fill leaves a stroke that counts as
  // a line, not an outline.
  EXPECT_EQ(summary(document), (Lines{"kept skip", "kept outline run", "clear line satin"}));
}

TEST(Objects, AKnobAtTheEndOfALineIsADotUnlessAPenDrewIt) {
  struct Case {
    std::string paths;
    bool is_dot;  // the last line
  };
  // A knob of 4.4 on a line of 3, about 1.47 times as wide, is a dot; one of 3.4, about 1.13
  // times, is not. In the third case the widths are those of the first, but both strokes are only
  // .6 long, as a pen would leave them.
  const Case cases[] = {
      {"<path stroke-width='3' d='M5 10h20'/><path stroke-width='4.4' d='M25 10h0'/>", true},
      {"<path stroke-width='3' d='M5 10h20'/><path stroke-width='3.4' d='M25 10h0'/>", false},
      {"<path stroke-width='3' d='M24 10h.6'/><path stroke-width='4.4' d='M24.6 10h.6'/>", false},
      {"<path stroke-width='3' d='M5 10h20' id='skip'/><path stroke-width='3' d='M25 10h0'/>", true}};
  for (const Case& each : cases) {
    Document document = load("<g fill='none' stroke='red' stroke-linecap='round'>" + each.paths + "</g>");
    EXPECT_EQ(document.objects.at(1).outline.lines.at(0).dot.has_value(), each.is_dot) << each.paths;
  }
}

TEST(Objects, OutlinesAndOriginsLieAroundTheMiddle) {
  Document document =
      load("<path id='a' transform='translate(10 20)' d='M0 0H10V10H0ZM1 1V9H9M2 2H3' fill-rule='evenodd'/>");
  ASSERT_EQ(document.objects.size(), 1U);
  const DesignObject& object = document.objects[0];
  // Lengths in the document are tenths of a mm. The square spans 10 to 20 mm across and 20 to 30
  // mm down, so its middle is (150, 250), and the path's own origin at x = 100 lies 50 to the left
  // of it.
  EXPECT_EQ(document.center, (Point{150, 250}));
  EXPECT_NEAR(object.origin.x, -50, 1e-9);
  // The third subpath is a bare line without area and adds no ring. The closing point isn't
  // repeated, so a square has four points.
  ASSERT_EQ(object.outline.rings.size(), 2U);
  EXPECT_EQ(object.outline.fill_rule, FillRule::EvenOdd);
  ASSERT_EQ(object.outline.rings[0].size(), 4U);
  EXPECT_NEAR(object.outline.rings[0][2].x, 50, 1e-9);
}

TEST(Objects, ColoursOfPaintsAndThreads) {
  Document document = load(
      "<linearGradient id='g'><stop stop-color='#123456'/><stop offset='1' "
      "stop-color='red'/></linearGradient>"
      "<pattern id='p' width='1' height='1'><rect width='9' height='9' fill='red'/></pattern>"
      "<path id='a' d='M0 0H9V9Z' fill='url(#g)'/><path id='b' d='M0 0H9V9Z' fill='url(#p)'/>"
      "<path id='c_t=00ff00' d='M0 0H9V9Z' fill='red'/>");
  ASSERT_EQ(document.objects.size(), 3U);
  // A gradient counts as the colour of its first stop and a pattern as black, whatever it
  // contains. A thread set in the id changes only `thread_rgb`; the colour of the drawing stays as
  // it was.
  EXPECT_EQ(hex_text(document.objects[0].svg_rgb), "#123456");
  EXPECT_EQ(hex_text(document.objects[1].svg_rgb), "#000000");
  EXPECT_EQ(hex_text(document.objects[2].svg_rgb), "#ff0000");
  EXPECT_EQ(hex_text(document.objects[2].thread_rgb), "#00ff00");
}

}  // namespace
}  // namespace purnel
