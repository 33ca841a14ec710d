/*
 * Checks how a skeleton is parted into strokes. Where strokes meet, chord cuts separate a branch
 * from the one that runs on, and the centre lines then end at a tip, a flat side, a cut or a loop.
 * Most shapes are summed up as a short text of end letters, while the places of single cuts are
 * compared as points. The boundary searches for chords and wedges are checked on their own.
 */
#include "stitch/satin/skeleton/branches/skeleton_branches.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>

#include "stitch/satin/skeleton/branches/boundary_search.h"
#include "stitch/satin/skeleton/branches/branch_centrelines.h"
#include "support/rectangle.h"
#include "support/satin_shapes.h"

namespace purnel {
namespace {

SkeletonBranches branches_of(const Shape& shape, const BranchOptions& options = {}) {
  return skeleton_branches(build_skeleton(shape).value(), options).value();
}

/// A letter for each end of each centre line, in the order of the alphabet: Cut, Flat, Loop, Tip.
std::string ends_of(const Shape& shape, const BranchOptions& options = {}) {
  Skeleton skeleton = build_skeleton(shape).value();
  std::vector<std::string> lines;
  for (const BranchCentreline& line :
       branch_centrelines(skeleton, skeleton_branches(skeleton, options).value().end_links)) {
    // The kind is used as an index, so the letters must stay in the order of the enum; a question
    // mark stands for value 0. Sorting the two letters makes the direction of a line irrelevant.
    lines.push_back({"?TFCL"[static_cast<int>(line.start.kind)], "?TFCL"[static_cast<int>(line.end.kind)]});
    std::ranges::sort(lines.back());
  }
  // Sorting the lines as well makes the text independent of the order in which they are found.
  std::ranges::sort(lines);
  std::string text;
  for (const std::string& line : lines) text += (text.empty() ? "" : " ") + line;
  return text;
}

bool joins(const ChordCut& cut, Point a, Point b) {
  // The ends are not interchangeable: a cut from b to a fails, which is how the side of the branch
  // is checked.
  return distance(cut.a.point, a) < 0.5 && distance(cut.b.point, b) < 0.5;
}

TEST(SkeletonBranches, RunOnAndStopAsStrokesDo) {
  Ring wide_stem = {{0, 0}, {200, 0}, {200, 14}, {115, 14}, {115, 150}, {85, 150}, {85, 14}, {0, 14}};
  Ring even_y = {{-10, -150}, {10, -150},   {10, -5.8},   {135, 66.3}, {125, 83.7},
                 {0, 11.5},   {-125, 83.7}, {-135, 66.3}, {-10, -5.8}};
  EXPECT_EQ(ends_of({even_y}), "CT CT FT");
  EXPECT_EQ(ends_of({rectangle(0, 0, 100, 20)}), "TT");
  EXPECT_EQ(ends_of({letter_l()}), "CT FT");
  EXPECT_EQ(ends_of({letter_t()}), "CT TT");
  // The stem, 30 wide, runs on through the bar, 14 high, to its far side and ends flat there, so
  // the bar falls into two cut arms. In the T above it is the bar that stays whole.
  EXPECT_EQ(ends_of({wide_stem}), "CT CT FT");
  EXPECT_EQ(ends_of({plus_sign()}), "CT CT TT");
}

TEST(SkeletonBranches, CutBetweenTheShouldersWithTheBranchOnTheLeft) {
  EXPECT_TRUE(joins(branches_of({letter_t()}).cuts.at(0), {90, 20}, {110, 20}));
  // Going down from the inner corner has larger x on the left, so the branch is the arm beyond x =
  // 20.
  EXPECT_TRUE(joins(branches_of({letter_l()}).cuts.at(0), {20, 20}, {20, 0}));
  EXPECT_FALSE(branches_of({letter_t()}).cuts.at(0).straight_pair);
  EXPECT_TRUE(branches_of({plus_sign()}).cuts.at(0).straight_pair);
}

TEST(SkeletonBranches, CutAStraightArmOffASlantedStemSquareWhenAsked) {
  Ring slanted = {{0, 0}, {120, 0}, {120, 16}, {22, 16}, {-13, 190}, {-38, 190}};
  SkeletonBranches along_stem = branches_of({slanted}),
                   square = branches_of({slanted}, {.recut_corners = true});
  EXPECT_FALSE(along_stem.corner_recut);
  // The cut prolongs the stem's edge: it moves 35 sideways in 174 down, so 16 more down adds 3.2
  // to x = 22.
  EXPECT_TRUE(joins(along_stem.cuts.at(0), {22, 16}, {25.2, 0}));
  EXPECT_TRUE(square.corner_recut);
  // Squared to the arm instead, the cut drops straight down from the corner at x = 22.
  EXPECT_NEAR(square.cuts.at(0).b.point.x, 22, 1);
}

TEST(SkeletonBranches, PartTheLoopsOfAnEightWhenAsked) {
  EXPECT_FALSE(branches_of(figure_eight()).pinched);
  SkeletonBranches pinched = branches_of(figure_eight(), {.pinch_cuts = true});
  EXPECT_TRUE(pinched.pinched);
  EXPECT_TRUE(pinched.cuts.at(0).pinch);
  EXPECT_EQ(ends_of(figure_eight(), {.pinch_cuts = true}), "LL TT");
}

TEST(BoundarySearch, AChordIsInsideOnlyAcrossTheShape) {
  Shape rings = {letter_t()};
  Boundary boundary(rings);
  EXPECT_TRUE(chord_inside(boundary, {90, 20}, {110, 20}));
  EXPECT_FALSE(chord_inside(boundary, {90, 30}, {90, 100})) << "along an edge";
  EXPECT_FALSE(chord_inside(boundary, {0, 20}, {90, 100})) << "through the air";
  // The chord starts 2 left of the stem and enters it at about y = 29, so a probe at its middle
  // alone would miss this.
  EXPECT_FALSE(chord_inside(boundary, {88, 20}, {110, 120})) << "in from outside, near its end";
  EXPECT_FALSE(chord_inside(boundary, {100, 10}, {100.4, 10})) << "too short";
}

TEST(BoundarySearch, AWedgeOpensToTheLeftEvenBeyondHalfATurn) {
  Shape rings = {rectangle(-10, -3, 30, 11)};
  Boundary boundary(rings);
  EXPECT_EQ(nearest_in_wedge(boundary, {}, {1, 0}, {0, 1}, 50).value().point, (Point{0, 8}));
  // Swapping the two directions gives the other three quarters of the turn, which hold the lower
  // edge, 3 away.
  EXPECT_EQ(nearest_in_wedge(boundary, {}, {0, 1}, {1, 0}, 50).value().point, (Point{0, -3}));
  // The nearest point is exactly 8 away, so the limit itself is excluded.
  EXPECT_FALSE(nearest_in_wedge(boundary, {}, {1, 0}, {0, 1}, 8));
}

}  // namespace
}  // namespace purnel
