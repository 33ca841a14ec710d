/*
 * Sews simple shapes with a line of settings and checks what several stitch kinds make of them:
 * limits on spacing and size, the order of rings, stops, and which side of an edge is sewn. The
 * settings text goes through sew into the object's params and on to stitch_object, whose groups of
 * pieces are then compared, often flattened by points_of. Coordinates are in 0.1 mm while settings
 * are in millimetres, so spacing=1 is 10 units.
 */
#include <gtest/gtest.h>

#include "design/drawing.h"
#include "design/objects/stitch_object.h"
#include "geom/box.h"
#include "params/text/settings_text.h"

namespace purnel {
namespace {

// The parsed settings replace object.params as a whole, so what a test sets there beforehand is
// lost. The outline isn't touched: a fill rule or a closed flag set by the test still counts.
ObjectStitches sew(DesignObject object, const char* params) {
  object.params = parse_params(params);
  return stitch_object(object, object.outline, {}, nullptr);
}

ObjectStitches sew_square(const char* params, double side = 200) {
  return sew(area(StitchKind::Fill, {rectangle(0, 0, side, side)}), params);
}

std::vector<Polyline> points_of(const ObjectStitches& stitches) {
  std::vector<Polyline> points;
  for (const PieceGroup& group : stitches.groups) {
    for (const StitchPiece& piece : group) points.push_back(piece.points);
  }
  return points;
}

TEST(Kinds, EachHasItsOwnLeastSpacing) {
  struct Case {
    const char *too_close, *least, *wider;
  };
  for (Case c : {Case{"meander spacing=0.5", "meander spacing=1", "meander spacing=1.1"},
                 Case{"ripple spacing=0.2", "ripple spacing=0.5", "ripple spacing=0.6"},
                 Case{"contour spacing=0.1", "contour spacing=0.2", "contour spacing=0.3"}}) {
    EXPECT_EQ(points_of(sew_square(c.too_close)), points_of(sew_square(c.least))) << c.least;
    // Without this a kind that ignores its spacing altogether would pass.
    EXPECT_NE(points_of(sew_square(c.wider)), points_of(sew_square(c.least))) << c.least;
  }
}

TEST(Kinds, WhatACapRefusesSewsNothingAndSaysSo) {
  struct Case {
    const char* params;
    double side;
    const char* too_much;
  };
  // Cells of 1 mm give 1000.1 along a side of 10,001, squared just over a million; a motif tile of
  // 2 mm fits 475 times along 9500, which makes 225,625.
  for (Case c : {Case{"meander spacing=1", 7000, "400,000 grid points"},
                 Case{"cross cell=1", 10'001, "a million cells"},
                 Case{"tartan sett=ff0000:0.5", 50'000, "10,000 bands"},
                 Case{"motif motif=0:0+1:2+2:0", 9500, "200,000 tiles"}}) {
    ObjectStitches stitches = sew_square(c.params, c.side);
    EXPECT_FALSE(has_pieces(stitches)) << c.params;
    EXPECT_NE(stitches.notes.at(0).text.find(c.too_much), std::string::npos) << c.params;
  }
}

TEST(Kinds, ContourHasARingBetweenTheInnermostWhereTheyLieFarApart) {
  auto rings = [](double band) {
    return Shape{rectangle(0, 0, 300, 300), rectangle(band, band, 300 - 2 * band, 300 - 2 * band)};
  };
  auto count_rings = [](Shape shape) {
    DesignObject object = area(StitchKind::Fill, std::move(shape));
    object.outline.fill_rule = FillRule::EvenOdd;
    return sew(object, "contour spacing=1").groups.size();
  };
  // The strip's two edges give rings in pairs, four from each at 76. At 88 the innermost leave
  // room for one more between them, hence the odd count.
  EXPECT_EQ(count_rings(rings(76)), 8U);
  EXPECT_EQ(count_rings(rings(88)), 9U);
  Shape both = rings(88);
  for (Ring& ring : rings(68)) {
    // The frames are 300 wide, so a shift of 400 keeps them apart and their counts add up.
    for (Point& point : ring) point.x += 400;
    both.push_back(ring);
  }
  EXPECT_EQ(count_rings(both), 9U + 7U);
}

TEST(Kinds, ContourGoesInLevelByLevelOrWindsOutFromItsStart) {
  ObjectStitches rings = sew_square("contour", 100);
  ASSERT_EQ(rings.groups.size(), 11U);
  EXPECT_TRUE(rings.groups[10].at(0).closed_loop);
  EXPECT_EQ(box_around(rings.groups[10][0].points), (Box{{47.25, 47.25}, {52.75, 52.75}}));
  // This square has the default side of 200, so the spiral begins at its centre. With start=0.125
  // it begins on the outline: an eighth of the perimeter of 800 is 100 along the first side.
  EXPECT_EQ(points_of(sew_square("contour spiral")).at(0).at(0), (Point{100, 100}));
  EXPECT_EQ(points_of(sew_square("contour spiral start=0.125")).at(0).at(0), (Point{100, 0}));
}

TEST(Kinds, WhatGoesAlongTheEdgeOfAShapeCrossesNoneOfItsInside) {
  Shape overlapping = {rectangle(0, 0, 200, 200), rectangle(100, 100, 200, 200)};
  for (const char* params : {"run", "blanket", "applique step=cover", "satin border"}) {
    std::vector<Polyline> edges = points_of(sew(area(StitchKind::Run, overlapping), params));
    ASSERT_EQ(edges.size(), 1U) << params;
    // The squares overlap from 100 to 200; the box keeps 30 off the border of that overlap.
    for (Point point : edges[0]) EXPECT_FALSE(holds(Box{{130, 130}, {170, 170}}, point)) << params;
  }
}

TEST(Kinds, AShapeAsThinAsAHairIsSewnAlsoWhereItCrossesItself) {
  Shape hair = {{{0, 0}, {500, 0.5}, {500, 0}, {0, 0.5}}};
  for (const char* params : {"run", "applique step=cover", "satin border"})
    EXPECT_TRUE(has_pieces(sew(area(StitchKind::Run, hair), params))) << params;
}

TEST(Kinds, ThreadMayTravelOnlyWhereThereAreStitches) {
  EXPECT_FALSE(sew_square("satin border").area);
  EXPECT_FALSE(sew_square("cross").area);
}

TEST(Kinds, ATartanHasAGroupForEachThread) {
  EXPECT_EQ(sew_square("tartan").group_colours, (std::vector<GroupColour>{{0, red}, {1, {232, 144, 144}}}));
}

TEST(Kinds, AMotifWithoutADrawingIsFilled) {
  EXPECT_EQ(points_of(sew_square("motif")), points_of(sew_square("fill")));
  EXPECT_EQ(sew_square("motif").notes.size(), 1U);
}

TEST(Kinds, BlanketProngsOfAStrokePointIntoItsFill) {
  DesignObject stroke = lines(StitchKind::Blanket, {{{0, 0}, {0, 100}, {100, 100}, {100, 0}}});
  stroke.outline.lines[0].closed = true;
  EXPECT_EQ(box_around(points_of(sew(stroke, "blanket"))), (Box{{-25, -25}, {125, 125}}));
  stroke.has_fill = true;
  EXPECT_EQ(box_around(points_of(sew(stroke, "blanket"))), (Box{{0, 0}, {100, 100}}));
}

TEST(Kinds, AnAppliqueStopsBetweenItsSteps) {
  ObjectStitches all = sew_square("applique");
  ASSERT_EQ(all.groups.size(), 3U);
  // Stops are indices of groups: the machine halts before group 1 and before group 2.
  EXPECT_EQ(all.stops, (std::vector<std::size_t>{1, 2}));
  ObjectStitches cover = sew_square("applique step=cover");
  EXPECT_EQ(points_of(cover), std::vector<Polyline>{all.groups[2].at(0).points});
  EXPECT_TRUE(cover.stops.empty());
}

TEST(Kinds, AnAppliquesCoverSlidesOntoTheClothAtHolesToo) {
  DesignObject frame = area(StitchKind::Applique, {rectangle(0, 0, 400, 400), rectangle(100, 100, 200, 200)});
  frame.outline.fill_rule = FillRule::EvenOdd;
  frame.params = parse_params("applique step=cover pull=0");
  frame.params.satin_position = 70;
  std::vector<Polyline> covers = points_of(stitch_object(frame, frame.outline, {}, nullptr));
  // The cover is 30 wide. At 70 it moves 20% of that, 6 units, onto the cloth: beyond the outer
  // edge it reaches 15 - 6 = 9, and at the hole, where the cloth is on the left, 15 + 6 = 21.
  EXPECT_NEAR(box_around(covers.at(0)).min.x, -9, 0.5);
  EXPECT_NEAR(box_around(covers.at(1)).min.x, 100 - 21, 0.5);
}

}  // namespace
}  // namespace purnel
