/*
 * Runs whole objects through stitch_object_job and checks the groups that come back: underlay and
 * top rows, rows along a guide, notes on motifs, where a fill ends, and which pieces belong to one
 * part. In a fill the groups are layers from the bottom up, each holding pieces; a piece may carry
 * a reversed path or be a loop that can be entered anywhere. The last test tells failures that are
 * the object's own from those that go on to the caller.
 */
#include <gtest/gtest.h>

#include "base/error.h"
#include "base/late_library.h"
#include "design/drawing.h"
#include "design/objects/fault_note.h"
#include "design/objects/object_job.h"
#include "params/text/settings_text.h"

namespace purnel {
namespace {

ObjectStitches sew(const DesignObject& object, const PlanSettings& settings = {}) {
  return stitch_object_job(object, object.outline, settings);
}

std::vector<std::size_t> stitches_in_groups(const ObjectStitches& stitches) {
  std::vector<std::size_t> counts;
  for (const PieceGroup& group : stitches.groups) {
    // The reference stays valid because counts doesn't grow until the next group.
    std::size_t& count = counts.emplace_back();
    for (const StitchPiece& piece : group) count += piece.points.size();
  }
  return counts;
}

TEST(StitchObject, AFillHasItsUnderlayUnderItsTopRows) {
  DesignObject object = area(StitchKind::Fill, {rectangle(-400, -400, 202, 52)});
  object.origin = {-500, -500};
  EXPECT_EQ(stitches_in_groups(sew(object)), (std::vector<std::size_t>{39, 184}));
}

TEST(StitchObject, RowsFollowAGuideThatIsDrawnFromTheOrigin) {
  DesignObject object = area(StitchKind::Fill, {rectangle(500, 300, 200, 200)});
  object.origin = {600, 400};
  // The parabola y = x² / 400, from x = -150 to 150.
  object.params = parse_params("fill u=0 guide=-15:5.625:0:0:10:-7.5+15:5.625:-10:-7.5:0:0");
  ObjectStitches stitches = sew(object);
  std::size_t along = 0, all = 0;
  for (const StitchPiece& piece : stitches.groups.at(0)) {
    for (std::size_t i = 1; i < piece.points.size(); ++i) {
      Point step = piece.points[i] - piece.points[i - 1];
      // Between two points of a parabola the slope equals that at the x halfway between them, here
      // x / 200 counted from the origin. At x = 100 a step of 20 across should rise by 10.
      double x = (piece.points[i].x + piece.points[i - 1].x) / 2 - object.origin.x;
      if (std::abs(step.x) < 15) continue;  // from row to row
      ++all;
      along += std::abs(step.y / step.x - x / 200) < 0.2;
    }
  }
  EXPECT_GT(all, 200U);
  EXPECT_GT(along, all * 9 / 10);
}

TEST(StitchObject, WhichUnderlayAFillGets) {
  PlanSettings with_walk;
  with_walk.fabric.edge_walk = true;
  struct Case {
    const char* params;
    PlanSettings settings;
    std::size_t groups;
  };
  const std::vector<Case> cases = {
      {"fill", {}, 2},
      {"fill", with_walk, 3},
      {"fill u=0", with_walk, 1},
      {"fill fu=none", with_walk, 1},
      {"fill fu=walk", {}, 2},
      {"fill ui=3", with_walk, 2},  // no room for the walk
      {"fill fade=20", {}, 1},      // rows that thin out would show it
      {"motif fade=20", {}, 2},     // only a fill fades
  };
  for (const Case& c : cases) {
    DesignObject object = area(StitchKind::Fill, {rectangle(0, 0, 70, 70)});
    object.params = parse_params(c.params);
    // One group is the top rows alone; underlay and a walk along the edge add one each.
    EXPECT_EQ(sew(object, c.settings).groups.size(), c.groups) << c.params;
  }
}

TEST(StitchObject, AMotifThatWontShowInTheRowsSaysWhy) {
  struct Case {
    Polyline motif;  // in mm
    double width;    // of the area, in 0.1 mm
    std::vector<std::string> notes;
  };
  // Rows run along x. The first motif has 4 of its 12 mm that way, which is 33%; the second has 2
  // of 8 and passes. The last tile is 15 units wide and fits 460 times along 6900, which makes
  // 211,600.
  const std::vector<Case> cases = {
      {{{0, 0}, {0, 4}, {4, 4}, {4, 0}},
       300,
       {"33% of the motif runs along the fill's rows, and won't show: turn the fill's angle, or the motif."}},
      {{{0, 0}, {0, 6}, {2, 6}}, 300, {}},  // just a quarter
      {{{0, 0}, {1, 2}},
       300,
       {"The tile is too small: at 1.0 × 2.0 mm, the motif is lost in the stitches (it needs 1.5 mm)."}},
      {{{0, 0}, {1.5, 1.5}},
       6900,
       {"The motif would have to be repeated more than 200,000 times, so the rows are plain."}},
  };
  for (const Case& c : cases) {
    DesignObject object = area(StitchKind::Fill, {rectangle(0, 0, c.width, c.width)});
    object.params.motif = {c.motif};
    std::vector<std::string> notes;
    for (const StitchNote& note : sew(object).notes) notes.push_back(note.text);
    EXPECT_EQ(notes, c.notes);
  }
}

TEST(StitchObject, AFillEndsWhereItIsTold) {
  DesignObject object = area(StitchKind::Fill, {rectangle(0, 0, 200, 100)});
  // Half of the perimeter of 600, counted from (0, 0), is the corner (200, 100).
  object.params.end = 0.5;
  Polyline last = sew(object).groups.back().back().points;
  EXPECT_LT(distance(last.back(), {200, 100}), 5);
  // Sewn the other way the piece would end elsewhere, so it must not offer a way back.
  EXPECT_FALSE(sew(object).groups.back().back().reversed);
}

TEST(StitchObject, PartsOfAFillAreToldApart) {
  DesignObject object = area(StitchKind::Fill, {rectangle(0, 0, 50, 50), rectangle(200, 0, 50, 50)});
  ObjectStitches stitches = sew(object);
  // The test relies on no particular numbers or order of regions. It compares each piece with the
  // first: they share a region exactly if they lie on the same side of x = 100.
  ASSERT_EQ(stitches.piece_regions.size(), 2U);
  for (std::size_t group = 0; group < 2; ++group) {
    ASSERT_EQ(stitches.piece_regions[group].size(), 2U);
    for (std::size_t piece = 0; piece < 2; ++piece) {
      bool right = stitches.groups[group][piece].points.front().x > 100;
      bool first_is_right = stitches.groups[0][0].points.front().x > 100;
      EXPECT_EQ(stitches.piece_regions[group][piece] == stitches.piece_regions[0][0],
                right == first_is_right);
    }
  }
  // A hole doesn't make a second part.
  EXPECT_TRUE(sew(area(StitchKind::Fill, {rectangle(0, 0, 90, 90), {{30, 30}, {30, 60}, {60, 60}, {60, 30}}}))
                  .piece_regions.empty());
}

TEST(StitchObject, ARunRoundARingCanBeEnteredAnywhereUnlessItRepeats) {
  DesignObject ring = area(StitchKind::Run, {rectangle(0, 0, 100, 100)});
  StitchPiece once = sew(ring).groups.at(0).at(0);
  EXPECT_TRUE(once.closed_loop);
  EXPECT_FALSE(once.reversed);
  ring.params.repeats = 2;
  StitchPiece twice = sew(ring).groups.at(0).at(0);
  EXPECT_FALSE(twice.closed_loop);
  EXPECT_TRUE(twice.reversed);
  // The second round begins on the point where the first ends, and that point counts once.
  EXPECT_EQ(twice.points.size(), 2 * once.points.size() - 1);
}

TEST(StitchObject, LinesOfAFillAreSewnInOneGo) {
  DesignObject cross = lines(StitchKind::Fill, {{{0, 0}, {100, 0}}, {{50, -50}, {50, 50}}});
  EXPECT_EQ(sew(cross).groups.at(0).size(), 2U);
  // As the fill of an element the two lines are joined into one piece; before this each was a
  // piece of its own.
  cross.part = ElementPart::Fill;
  EXPECT_EQ(sew(cross).groups.at(0).size(), 1U);
}

TEST(StitchObject, AMissingLibraryIsNoFaultOfTheObject) {
  // An ordinary error gives a result that counts as false, while a missing library is passed on to
  // the caller.
  EXPECT_FALSE(unless_it_fails([] { throw Error("a damaged picture"); }));
  EXPECT_THROW(unless_it_fails([] { throw MissingLibrary("libcairo.so.2"); }), MissingLibrary);
}

}  // namespace
}  // namespace purnel
