/*
 * Checks the stages between a shape and a single column. Rings are first normalised into a piece,
 * then candidate cuts are offered one at a time, a chosen cut splits the piece, and a piece that
 * needs no more cuts is fitted with two rails. Each edge of a piece carries a flag that says
 * whether it was made by a cut. Splitting sets these flags, and the search for ends and the
 * fitting read them, so points and flags must stay in step.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "geom/ring.h"
#include "stitch/satin/cutter/fitting/piece_column.h"
#include "stitch/satin/cutter/fitting/piece_ends.h"
#include "stitch/satin/cutter/pieces/cut_candidates.h"
#include "support/rectangle.h"
#include "support/satin_shapes.h"

namespace purnel {
namespace {

using Flags = std::vector<std::uint8_t>;

// Its one inner corner is (20, 100), between an upright 20 wide and a foot 30 high.
const Ring letter_l{{0, 0}, {20, 0}, {20, 100}, {120, 100}, {120, 130}, {0, 130}};

// Drains the generator until it has no more to offer, so the order of the result is the order in
// which cuts are proposed.
std::vector<CutCandidate> all_cuts(const ShapePiece& piece, bool wide_search = false) {
  Effort effort;
  CutCandidates candidates(piece, wide_search, effort);
  std::vector<CutCandidate> cuts;
  while (std::optional<CutCandidate> cut = candidates.next(effort)) cuts.push_back(*cut);
  return cuts;
}

std::vector<CutCandidate> all_cuts(const Shape& rings, bool wide_search = false) {
  return all_cuts(whole_piece(rings).value(), wide_search);
}

// Each call has its own effort and slot, so no fit depends on an earlier one.
PieceResult fitted(PieceRing ring, CutterPass pass = {}) {
  Effort effort;
  BaseSlot slot;
  return fit_piece_column({{std::move(ring)}}, pass, slot, effort);
}

TEST(Pieces, HaveTheirInsideOnTheLeftAndNoRepeatedPoints) {
  // The outline runs the wrong way round, doubles a point and repeats its first at the end. The
  // line encloses nothing.
  Ring backwards{{0, 0}, {0, 50}, {0, 50}, {50, 50}, {50, 0}, {0, 0}}, line{{1, 1}, {2, 2}, {1, 1}};
  ShapePiece piece = whole_piece({backwards, line, rectangle(10, 10, 10, 10)}).value();
  ASSERT_EQ(piece.hole_count(), 1u);
  EXPECT_EQ(piece.outer().size(), 4u);
  // The sign of the area gives the direction: positive for the outline, negative for a hole, which
  // keeps the inside on the left of both.
  EXPECT_EQ(signed_area(piece.rings[0].points), 2500);
  EXPECT_EQ(signed_area(piece.rings[1].points), -100);
  // A ring without area is dropped from among the holes, but as the first ring it leaves no
  // outline and so no piece.
  EXPECT_FALSE(whole_piece({line, backwards}));
}

TEST(CutCandidates, CarryEdgesOnShorterFirstThenHalveTheCorner) {
  std::vector<CutCandidate> cuts = all_cuts({letter_l});
  ASSERT_EQ(cuts.size(), 3u);
  // Carrying on the foot's edge reaches x = 0 after 20, and the upright's edge reaches y = 130
  // after 30. The diagonal to (0, 120) is about 28 long and still comes last, since kind goes
  // before length.
  const Point ends[] = {{0, 100}, {20, 130}, {0, 120}};
  for (std::size_t i = 0; i < 3; ++i) {
    EXPECT_EQ(cuts[i].a.point, (Point{20, 100}));
    EXPECT_LT(distance(cuts[i].b.point, ends[i]), 1e-9);
  }
}

TEST(CutCandidates, FromCornerToCornerComeFirstAndOnce) {
  std::vector<CutCandidate> cuts = all_cuts({letter_t()});
  // Two inner corners with three cuts each would make six, but the cut that joins them belongs to
  // both and is offered once.
  ASSERT_EQ(cuts.size(), 5u);
  EXPECT_EQ(cuts[0].a.point, (Point{110, 20}));
  EXPECT_EQ(cuts[0].b.point, (Point{90, 20}));
}

TEST(CutCandidates, NeverCrossAHole) {
  Ring diamond{{50, 30}, {70, 50}, {50, 70}, {30, 50}};
  std::vector<CutCandidate> cuts = all_cuts({rectangle(0, 0, 100, 100), diamond});
  ASSERT_GE(cuts.size(), 12u);
  // A cut through the diamond from one corner to the opposite one would have its middle at (50,
  // 50).
  for (const CutCandidate& cut : cuts) EXPECT_NE((cut.a.point + cut.b.point) / 2, (Point{50, 50}));
}

TEST(CutCandidates, LeaveACornerWhereTheOutlineHasItsInside) {
  // The first cut makes the outline pass the hole's corner twice, and the notch lies beside its other pass.
  Point corner{40, 40}, notch{30, 12};
  ShapePiece ring = whole_piece({{{0, 0}, {25, 0}, notch, {35, 0}, {100, 0}, {100, 100}, {0, 100}},
                                 rectangle(40, 20, 20, 20)})
                        .value();
  auto holds_both = [&](const CutCandidate& cut) { return cut.a.point == notch && cut.b.point == corner; };
  std::vector<CutCandidate> cuts = all_cuts(ring);
  EXPECT_EQ(std::ranges::count_if(cuts, holds_both), 1);

  // The corner is looked up because whole_piece may turn a hole round, after which its index is
  // not the one it had in the rectangle.
  std::size_t at_corner = static_cast<std::size_t>(std::ranges::find(ring.rings[1].points, corner) -
                                                   ring.rings[1].points.begin());
  // A cut end is a point, the ring it lies on, the index of the edge and the fraction along that
  // edge. This cut runs from the hole's corner to the outline's first point.
  std::vector<ShapePiece> opened = split_piece(ring, {{corner, 1, at_corner, 0}, {{0, 0}, 0, 0, 0}});
  cuts = all_cuts(opened.at(0));
  EXPECT_FALSE(cuts.empty());
  EXPECT_EQ(std::ranges::count_if(cuts, holds_both), 0);
}

TEST(CutCandidates, AWideSearchAlsoAimsAtAVertexNearlyInLine) {
  Ring l = letter_l;
  // The new vertex is 3 off the line that carries on the foot's edge, about 9° seen from the
  // corner. The usual search passes it by.
  l.push_back({0, 103});
  EXPECT_EQ(all_cuts({l}).size(), 3u);
  EXPECT_EQ(all_cuts({l}, true).at(1).b.point, (Point{0, 103}));
}

TEST(SplitPiece, LeavesTwoPiecesThatEndInTheCutOrJoinsAHoleToTheOutline) {
  ShapePiece bar = whole_piece({rectangle(0, 0, 100, 20), rectangle(10, 5, 10, 10)}).value();
  // Edge 2 runs from (100, 20) to (0, 20), so 0.5 along it is (50, 20).
  std::vector<ShapePiece> halves = split_piece(bar, {{{50, 20}, 0, 2, 0.5}, {{50, 0}, 0, 0, 0.5}});
  ASSERT_EQ(halves.size(), 2u);
  EXPECT_EQ(halves[0].outer().points, (Ring{{50, 0}, {100, 0}, {100, 20}, {50, 20}}));
  EXPECT_EQ(halves[1].outer().points, (Ring{{50, 20}, {0, 20}, {0, 0}, {50, 0}}));
  // A flag belongs to the edge from its point to the next. Both halves close with the cut, so it
  // is the last flag that is set.
  for (const ShapePiece& half : halves) EXPECT_EQ(half.outer().cut_flags, (Flags{0, 0, 0, 1}));
  EXPECT_EQ(halves[1].hole_count(), 1u);

  std::vector<ShapePiece> opened = split_piece(bar, {{{10, 15}, 1, 0, 0}, {{0, 15}, 0, 3, 0.25}});
  ASSERT_EQ(opened.size(), 1u);
  EXPECT_EQ(opened[0].hole_count(), 0u);
  // The outline now goes in along the cut, round the hole and back out. That makes 4 + 2 outline
  // points and 4 + 1 hole points, with the cut flagged in both directions. The area is 2000 less
  // the hole's 100.
  EXPECT_EQ(opened[0].outer().cut_flags, (Flags{0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}));
  EXPECT_EQ(signed_area(opened[0].outer().points), 1900);

  EXPECT_TRUE(split_piece(bar, {{{0, 0}, 0, 0, 0}, {{3, 20}, 0, 2, 0.97}}).empty());  // a sliver
  // Both ends lie on the same hole, so the cut would neither divide the piece nor join the hole to
  // the outline.
  EXPECT_TRUE(split_piece(bar, {{{10, 15}, 1, 0, 0}, {{20, 5}, 1, 2, 0}}).empty());
}

TEST(CutEnds, AreCutsInOneLineBetweenSharpCorners) {
  // The two cut edges bend by about 11° where they meet, which still counts as one line. The run
  // goes from point 1 to point 3.
  std::vector<CutRun> ends = cut_ends({{{0, 0}, {100, 0}, {101, 10}, {100, 20}, {0, 20}}, {0, 1, 1, 0, 0}});
  ASSERT_EQ(ends.size(), 1u);
  EXPECT_EQ(ends[0].start, 1u);
  EXPECT_EQ(ends[0].end, 3u);
  // Cuts that meet at a right angle are two ends. In the next shape the outline turns by only
  // about 27° into the cut, so that cut is no end.
  EXPECT_EQ(cut_ends({rectangle(0, 0, 100, 20), {1, 1, 0, 0}}).size(), 2u);
  EXPECT_TRUE(cut_ends({{{0, 0}, {100, 0}, {140, 20}, {0, 20}}, {0, 1, 0, 0}}).empty());
}

TEST(PieceColumn, EndsOnCutsAndCapsWhereItCan) {
  Ring bar = rectangle(0, 0, 100, 20);
  // With one cut the far side of the bar serves as the other end, so both sets of flags give the
  // same column.
  for (Flags flags : {Flags{0, 1, 0, 1}, Flags{0, 1, 0, 0}}) {
    Column column = fitted({bar, flags}).column.value();
    EXPECT_EQ(column.rail_a, (Polyline{{100, 20}, {0, 20}}));
    EXPECT_EQ(column.rail_b, (Polyline{{100, 0}, {0, 0}}));
  }
  // Three ends can't be the two ends of one column.
  EXPECT_FALSE(fitted({bar, {1, 1, 0, 1}}).column);

  // Flags(4) is four zeros, not a list that holds a 4. Without a cut to start from, the column
  // begins in a point, unless the pass asks for caps, and then it begins with the full 20.
  PieceResult pointed = fitted({bar, Flags(4)});
  EXPECT_TRUE(pointed.cap_piece);
  EXPECT_EQ(pointed.column.value().rail_a.front(), pointed.column.value().rail_b.front());
  Column capped = fitted({bar, Flags(4)}, {.cap_columns = true}).column.value();
  EXPECT_EQ(distance(capped.rail_a.front(), capped.rail_b.front()), 20);
}

TEST(PieceColumn, SaysWhenItGoesRoundACorner) {
  // The cuts are the top of the upright and the end of the foot, so the column has to turn at the
  // inner corner.
  PieceResult result = fitted({letter_l, {1, 0, 0, 1, 0, 0}});
  EXPECT_TRUE(result.column);
  EXPECT_TRUE(result.inner_corner_syncs);
}

}  // namespace
}  // namespace purnel
