/*
 * Checks how strokes and areas turn into satin columns: which lines become the rails of one
 * column, how width sets spacing and underlay, when an area is sewn as a fill instead, and how
 * colours share a column. Objects go through satin_parts and then satin_object, whose last group
 * holds the columns, behind the fill if there is one. Further tests cover the steps around this:
 * sorting out rings that cross, lengthening column ends where they meet a neighbour, and merging a
 * run of rail satins into one object.
 */
#include "design/objects/kinds/satin_object.h"

#include <gtest/gtest.h>

#include <cmath>

#include "design/drawing.h"
#include "design/order/together/rail_satins.h"
#include "design/satin/column_ends.h"
#include "design/satin/crossing_rings.h"
#include "stitch/satin/column/rungs.h"

namespace purnel {
namespace {

DesignObject stroke(std::vector<Polyline> paths, double width = 40) {
  DesignObject object = lines(StitchKind::Satin, std::move(paths));
  object.outline.width = width;
  object.part = ElementPart::Stroke;
  return object;
}

ObjectStitches sew(const DesignObject& object, const PlanSettings& settings = {}) {
  return satin_object(object, settings, satin_parts(object));
}

/// All pieces of the last group, which holds the columns.
const PieceGroup& columns_of(const ObjectStitches& stitches) {
  // There must be a group, so a test that expects nothing to be sewn looks at groups directly.
  return stitches.groups.back();
}

double spacing_of(const StitchPiece& piece) {
  // The first covered_head points are underlay. Points two apart lie on the same side of the
  // zig-zag, so their distance in x is the spacing, provided that the column runs along x.
  return std::abs(piece.points.at(piece.covered_head + 3).x - piece.points.at(piece.covered_head + 1).x);
}

TEST(SatinObject, AStrokeIsOneColumnThatCanBeSewnFromBothEnds) {
  ObjectStitches stitches = sew(stroke({{{0, 0}, {400, 0}}}));
  ASSERT_EQ(stitches.groups.size(), 1U);
  EXPECT_FALSE(stitches.area);
  const StitchPiece& piece = columns_of(stitches).at(0);
  EXPECT_EQ(piece.direction, false);
  EXPECT_FALSE(piece.replacement);
  EXPECT_GT(piece.covered_head, 0U);
  EXPECT_EQ(piece.points.front().x, 0);
  EXPECT_EQ(piece.reversed.value().front().x, 400);
}

// What a column's width decides, with the standard fabric: none, a walk in the centre, edges and a zig-zag.
TEST(SatinObject, WidthChoosesSpacingAndUnderlay) {
  struct Case {
    double width;
    double spacing_factor;
    std::size_t least_underlay, most_underlay;
  };
  PlanSettings settings;
  // Narrow columns are spaced wider: at 14 a quarter more than the fabric's spacing, at 60 8%
  // less. The fabric's value is in millimetres, hence the factor of 10.
  for (Case c : {Case{14, 1.25, 0, 0}, Case{20, 1.1, 17, 19}, Case{30, 1, 17, 19}, Case{60, 0.92, 40, 80}}) {
    StitchPiece piece = columns_of(sew(stroke({{{0, 0}, {400, 0}}}, c.width), settings)).at(0);
    EXPECT_NEAR(spacing_of(piece), 10 * settings.fabric.satin_spacing * c.spacing_factor, 0.06) << c.width;
    EXPECT_GE(piece.covered_head, c.least_underlay) << c.width;
    EXPECT_LE(piece.covered_head, c.most_underlay) << c.width;
  }
}

TEST(SatinObject, ALineOfFourMillimetresIsSewnAlikeAtEveryAngle) {
  std::size_t underlay = 0;
  for (int degrees = 0; degrees < 180; degrees += 7) {
    double angle = degrees * M_PI / 180;
    StitchPiece piece =
        columns_of(sew(stroke({{{0, 0}, {390 * std::cos(angle), 390 * std::sin(angle)}}}))).at(0);
    // The level line sets the measure for the others. Rounding in sine and cosine can make a
    // slanted column a hair wider or narrower than 40; a limit tipped by that would change the
    // number of underlay points.
    if (degrees == 0) underlay = piece.covered_head;
    EXPECT_EQ(piece.covered_head, underlay) << degrees;
  }
}

TEST(SatinObject, DrawnRailsAreOneColumnAndSeparateLinesAreSeveral) {
  DesignObject rails = stroke({{{0, 0}, {400, 0}}, {{0, 50}, {400, 60}}});
  EXPECT_EQ(columns_of(sew(rails)).size(), 1U);
  rails.has_fill = true;  // the outline of something filled was not drawn as rails
  EXPECT_EQ(columns_of(sew(rails)).size(), 2U);
  rails.has_fill = false;
  rails.satin_by_width = true;  // nobody asked for satin, let alone for rails
  EXPECT_EQ(columns_of(sew(rails)).size(), 2U);
  // Rails named in the settings outweigh satin_by_width, which is still set.
  rails.params.rails = {1, 2};
  EXPECT_EQ(columns_of(sew(rails)).size(), 1U);
  EXPECT_TRUE(sew(stroke({})).groups.empty());
}

TEST(SatinObject, LinesTooFarApartForRailsAreSewnOneByOneAndSaidToBe) {
  // The limit lies between 14 and 16 mm; the 150 below merely tells the two cases apart.
  for (double apart : {140.0, 160.0}) {
    ObjectStitches stitches = sew(stroke({{{0, 0}, {400, 0}}, {{0, apart}, {400, apart}}}));
    EXPECT_EQ(columns_of(stitches).size(), apart < 150 ? 1U : 2U);
    EXPECT_EQ(stitches.notes.size(), apart < 150 ? 0U : 1U);
  }
  // Lines that don't lie beside each other are no rails to begin with, so there is nothing to say.
  EXPECT_TRUE(sew(stroke({{{0, 0}, {400, 0}}, {{400, 160}, {800, 160}}})).notes.empty());
}

TEST(SatinObject, AreasBecomeColumnsOrFillsWithANote) {
  Ring wide = rectangle(0, 100, 250, 200);
  DesignObject object = area(StitchKind::Satin, {rectangle(0, 0, 400, 40), wide});
  ObjectStitches stitches = sew(object);
  EXPECT_TRUE(stitches.area);
  ASSERT_EQ(stitches.notes.size(), 1U);
  EXPECT_EQ(stitches.notes[0].text,
            "Sewn as a fill, not satin: part of this shape is 20.0 mm wide; satin stitches over 8 mm snag. "
            "Narrow it, or write `fill` in its id.");
  ASSERT_EQ(stitches.section_ends.size(), 1U);
  // A section end is the index of the section's last group. The fill's groups come first and the
  // columns add one more, so the fill ends two below the size.
  EXPECT_EQ(stitches.section_ends[0] + 2, stitches.groups.size());
  EXPECT_EQ(columns_of(stitches).size(), 1U);
  DesignObject unasked = object;  // as a heart beside a name
  unasked.unasked_kind = StitchKind::Satin;
  EXPECT_TRUE(sew(unasked).notes.empty());
  // The id alone silences the note here; kind and shape are as before.
  object.id = "trace_1_satin";
  EXPECT_TRUE(sew(object).notes.empty());
}

TEST(SatinObject, ColoursShareTheWidthAndLeaveTheFillToTheFirst) {
  DesignObject object = area(StitchKind::Satin, {rectangle(0, 0, 400, 60), rectangle(0, 100, 250, 200)});
  object.params.colors = {red, blue};
  // Leaves the fill with a single group, its rows, so that the groups can be counted below.
  object.params.underlay = false;
  object.params.pull = 0;
  ObjectStitches stitches = sew(object);
  EXPECT_EQ(stitches.notes.size(), 1U);
  ASSERT_EQ(stitches.groups.size(), 3U);  // the fill's rows and two stripes
  EXPECT_EQ(stitches.group_colours, (std::vector<GroupColour>{{0, red}, {1, red}, {2, blue}}));
  EXPECT_EQ(stitches.section_ends, (std::vector<std::size_t>{0, 1, 2}));  // no stripe covers another
}

TEST(SatinObject, StripesKeepTheirSidesWhicheverWayAColumnRuns) {
  // The second line runs from right to left. Stripes that took their side from the direction of
  // the path would be swapped on it, and red would no longer stay at y <= 0 in both.
  DesignObject object = stroke({{{0, 0}, {400, 0}}, {{900, 0}, {500, 0}}});
  object.has_fill = true;
  object.params.colors = {red, blue};
  object.params.pull = 0;
  ObjectStitches stitches = sew(object);
  ASSERT_EQ(stitches.groups.size(), 2U);
  for (const StitchPiece& piece : stitches.groups[0])
    for (Point point : piece.points) EXPECT_LE(point.y, 1e-9);
  for (const StitchPiece& piece : stitches.groups[1])
    for (Point point : piece.points) EXPECT_GE(point.y, -1e-9);
}

TEST(SatinObject, ABorderGoesRoundEveryRing) {
  DesignObject object = area(StitchKind::Satin, {rectangle(0, 0, 400, 400), rectangle(100, 100, 200, 200)});
  object.outline.fill_rule = FillRule::EvenOdd;
  object.params.border = true;
  object.params.satin_position = 100;
  std::vector<SatinPart> parts = satin_parts(object);
  ASSERT_EQ(parts.size(), 2U);
  // All of it on the area: inside the outline and outside the hole.
  for (const SatinPart& part : parts)
    for (const Rung& rung : sample_rungs(std::get<SatinColumn>(part).column, 20)) {
      // Distance from the centre as a square measures it: the outline is at 200, the hole's edge
      // at 100. A rung with its middle at (10, 200) gives 190, which is on the area.
      Point at = middle(rung) - Point{200, 200};
      double out = std::max(std::abs(at.x), std::abs(at.y));
      EXPECT_TRUE(out > 100 && out < 200) << out;
    }
}

TEST(CrossingRings, CrossTouchAndHold) {
  Ring a = rectangle(0, 0, 100, 100), across = rectangle(50, 50, 100, 100),
       in_across = rectangle(120, 120, 5, 5), touching = rectangle(100, 0, 50, 50),
       apart = rectangle(500, 0, 10, 10);
  // in_across doesn't meet a, but it lies within across, which crosses a, so it joins their group.
  // Within the group the rings keep the order in which they were given.
  SortedRings sorted = sort_out_crossing_rings({apart, in_across, a, across});
  EXPECT_EQ(sorted.plain, Shape{apart});
  EXPECT_EQ(sorted.crossing, (std::vector<Shape>{{in_across, a, across}}));
  // Sharing part of a side, as a and touching do at x = 100, is not crossing.
  EXPECT_TRUE(sort_out_crossing_rings({a, touching, apart}).crossing.empty());
  Ring bow_tie = {{0, 0}, {100, 100}, {100, 0}, {0, 100}};
  EXPECT_EQ(sort_out_crossing_rings({bow_tie, apart}).crossing, std::vector<Shape>{{bow_tie}});
}

TEST(CrossingRings, ANetOfHundredsOfBarsKeepsTheRingsThatWereDrawn) {
  Shape net;
  for (double at = 0; at < 3000; at += 20) {
    net.push_back(rectangle(at, -10, 10, 3000));
    net.push_back(rectangle(-10, at, 3000, 10));
  }
  // Eight rings are four bars each way, whose union has one outer ring and 3 × 3 holes. The full
  // net of 150 bars each way would have 149 × 149 holes, and comes back as drawn instead.
  Shape few(net.begin(), net.begin() + 8);
  EXPECT_EQ(edge_of_shape(few, FillRule::NonZero).size(), 1U + 9U);
  EXPECT_EQ(edge_of_shape(net, FillRule::NonZero), net);
}

TEST(ColumnEnds, AnEndReachesIntoTheNeighbourItMeets) {
  // A stem that stops just inside a bar.
  Column bar = {{{0, 0}, {200, 0}}, {{0, 40}, {200, 40}}};
  // Begins 4 units inside the bar's edge at y = 40 and is lengthened by 4 more, to 32. One that
  // begins at the bar's middle, as buried does, is left as it is.
  Column stem = {{{80, 36}, {80, 200}}, {{120, 36}, {120, 200}}};
  std::vector<ColumnEnds> ends = clip_column_part(std::vector{bar, stem});
  EXPECT_FALSE(ends[0].start || ends[0].end || ends[1].end);
  ASSERT_TRUE(ends[1].start);
  EXPECT_EQ(ends[1].start->a, (Point{80, 32}));

  Column buried = {{{80, 20}, {80, 200}}, {{120, 20}, {120, 200}}};
  EXPECT_FALSE(clip_column_part(std::vector{bar, buried})[1].start);
  Column goes_on = {{{200, 0}, {300, 0}}, {{200, 40}, {300, 40}}};
  EXPECT_FALSE(clip_column_part(std::vector{bar, goes_on})[1].start);
}

TEST(RailSatins, RunsEndWhereTheMembersDiffer) {
  std::vector<DesignObject> objects;
  for (int i = 0; i < 6; ++i) {
    double x = i * 100.0;
    objects.push_back(stroke({{{x, 0}, {x, 80}}, {{x + 40, 0}, {x + 40, 80}}}));
    objects.back().groups = {"letters"};
  }
  // Sewing goes from the last object to the first. A scan from position 1 therefore begins with
  // object 4, and one from position 5 has object 0 alone, which makes no run.
  std::vector<std::size_t> order = {5, 4, 3, 2, 1, 0};
  auto run_length = [&] { return satin_object_scan(objects, order, 1).size(); };
  EXPECT_EQ(run_length(), 5U);
  EXPECT_TRUE(satin_object_scan(objects, order, 5).empty());

  objects[1].params.trim = true;  // ends the run after itself
  EXPECT_EQ(run_length(), 4U);
  objects[2].params.trim_before = true;  // and this one before itself
  EXPECT_EQ(run_length(), 2U);
  // Undoes both trims, so that the spacing is what ends the run after objects 4 and 3.
  objects[2].params = objects[1].params = objects[0].params;
  objects[2].params.spacing = 0.5;
  EXPECT_EQ(run_length(), 2U);
  objects[3].groups = {"others"};
  EXPECT_EQ(run_length(), 0U);

  DesignObject merged = merged_rail_satins(objects, std::vector<std::size_t>{5, 4});
  // Tells how many paths came from each object, so the four lines are paired into two columns
  // again.
  EXPECT_EQ(merged.path_groups, (std::vector<std::size_t>{2, 2}));
  EXPECT_EQ(columns_of(sew(merged)).size(), 2U);
}

}  // namespace
}  // namespace purnel
