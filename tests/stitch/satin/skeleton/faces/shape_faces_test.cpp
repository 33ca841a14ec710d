/*
 * Checks how a shape is parted along straight cuts, and how narrow notches in a rail are bridged.
 * A cut names its two ends by ring, side and fraction of that side, so the expected faces rest on
 * the order of corners in the pierced bar. The bar is 100 × 20, with a hole from x = 70 to 80.
 * Cuts that cannot part the shape give no result rather than a partial one.
 */
#include "stitch/satin/skeleton/faces/shape_faces.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "geom/arc_length.h"
#include "geom/ring.h"
#include "stitch/satin/skeleton/faces/rail_corners.h"
#include "support/rectangle.h"

namespace purnel {
namespace {

const Shape pierced = {rectangle(0, 0, 100, 20), reversed_polyline(rectangle(70, 5, 10, 10))};

/// From the first side of the outline to the opposite one.
ChordCut across(double from_x, double to_x) {
  // Side 2 runs back from x = 100 to 0, hence the 1 − to_x / 100: across(25, 25) has the fractions
  // 0.25 and 0.75, both at x = 25.
  return {{{}, 0, 0, from_x / 100}, {{}, 0, 2, 1 - to_x / 100}};
}

TEST(ShapeFaces, ACutEndsTheFaceOnItsLeftAndHolesGoToTheirFace) {
  std::vector<ShapeFace> faces = split_at_cuts(pierced, std::vector{across(25, 25)}).value();
  ASSERT_EQ(faces.size(), 2u);
  EXPECT_EQ(faces[0].outline, rectangle(0, 0, 25, 20));
  EXPECT_TRUE(faces[0].edges[1].is_cut_end());
  EXPECT_TRUE(faces[0].holes.empty());
  // The same cut is an end for the left face, but only passes along the side of the right one.
  EXPECT_EQ(faces[1].edges[3].kind, FaceEdge::Kind::PassingCut);
  EXPECT_TRUE(face_contains(faces[1], {60, 10}));
  EXPECT_FALSE(face_contains(faces[1], {75, 10}));
}

TEST(ShapeFaces, ACutToAHoleOpensIt) {
  // From (75, 0) up to the middle of the hole's lower side. The hole becomes part of the outline,
  // which then encloses 2000 − 100 = 1900; the cut is walked both ways and adds nothing.
  std::vector<ShapeFace> faces =
      split_at_cuts(pierced, std::vector<ChordCut>{{{{}, 0, 0, 0.75}, {{}, 1, 2, 0.5}}}).value();
  ASSERT_EQ(faces.size(), 1u);
  EXPECT_TRUE(faces[0].holes.empty());
  EXPECT_DOUBLE_EQ(signed_area(faces[0].outline), 1900);
}

TEST(ShapeFaces, CutsMayShareAnEndButNeitherCrossNorVanish) {
  // Ends 0.04 apart count as one, and 0.04 from a corner counts as the corner. That leaves two
  // triangles and a face of four points.
  std::vector<ShapeFace> faces =
      split_at_cuts(pierced, std::vector{across(25, 0.04), across(25.04, 50)}).value();
  ASSERT_EQ(faces.size(), 3u);
  EXPECT_EQ(std::ranges::count(faces, 3u, [](const ShapeFace& face) { return face.outline.size(); }), 2);
  EXPECT_FALSE(split_at_cuts(pierced, std::vector{across(20, 40), across(40, 20)}));
  // This cut runs from (0, 0.02) to the corner (0, 0), too short to part anything.
  EXPECT_FALSE(split_at_cuts(pierced, std::vector<ChordCut>{{{{}, 0, 3, 0.999}, {{}, 0, 0, 0}}}));
}

TEST(RailCorners, ANotchIsBridgedButNotABumpNorANotchAtTheEnd) {
  Polyline other = {{0, 20}, {100, 20}};
  Polyline notch = {{0, 0}, {46, 0}, {50, 3}, {54, 0}, {100, 0}};
  Polyline bridged = cut_rail_corners(notch, other);
  EXPECT_EQ(bridged.front(), notch.front());
  EXPECT_EQ(bridged.back(), notch.back());
  EXPECT_LT(std::ranges::max(bridged, {}, &Point::y).y, 1);

  // The bump points away from the other rail. The early notch does point towards it, but begins 2
  // from the rail's end.
  Polyline bump = {{0, 0}, {46, 0}, {50, -3}, {54, 0}, {100, 0}}, early = {{0, 0}, {2, 3}, {6, 0}, {100, 0}};
  EXPECT_EQ(cut_rail_corners(bump, other), bump);
  EXPECT_EQ(cut_rail_corners(early, other), early);
}

}  // namespace
}  // namespace purnel
