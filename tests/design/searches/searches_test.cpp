/*
 * Tests the searches that choose in which order, and from which ends, the pieces of an object are
 * sewn. Some tests compile a whole design and count its trims, the outcome that a good order keeps
 * low. Others call a search directly, and Scene supplies the context that it needs: the first
 * object's stitches, the outlines of what is sewn and the travel grids. Travel can be hidden under
 * stitches, so several expectations depend on which pieces cover the way.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>

#include "design/compile.h"
#include "design/drawing.h"
#include "design/objects/object_job.h"
#include "design/searches/object_searches.h"
#include "design/searches/search_effort.h"
#include "support/satin_shapes.h"

namespace purnel {
namespace {

using Indices = std::vector<std::size_t>;

std::size_t trims_of(const std::vector<DesignObject>& objects) {
  std::size_t trims = 0;
  for (const ColorBlock& block : compile_design("", objects, PlanSettings{}).blocks)
    for (const StitchRun& run : block.runs) trims += run.trim_before;
  return trims;
}

/// The first object of a design, just before it is sewn.
struct Scene {
  // The members below are initialised in the order of their declaration, and each uses earlier
  // ones: the stitches need the settings, the own area needs the stitches, and the context needs
  // them all. Moving one up would read a member that isn't built yet.
  explicit Scene(std::vector<DesignObject> all) : objects(std::move(all)) {}

  std::vector<DesignObject> objects;
  PlanSettings settings;
  Indices order = objects.size() == 1 ? Indices{0} : Indices{0, 1};
  ObjectStitches stitches = stitch_object_job(objects[0], objects[0].outline, settings);
  // Dereferences the area, so the first object must be of a kind that has one.
  OwnArea own{*stitches.area, overlay_shape(stitches.area->rings, stitches.area->rule), 0};
  // Marks each object as having stitches, though only the first has been stitched here.
  SewnOutlines outlines{objects, settings,
                        std::vector<StitchedObject>(objects.size(), {.has_stitches = true, .analysis = {}})};
  TravelGrids grids{outlines, order, settings};
  TravelContext context{{settings, order, outlines, grids},
                        {.members = {0}, .position = 0, .body = {}},
                        objects[0],
                        stitches.analysis,
                        &own};
};

TEST(OrderSearches, ConnectedShapesAreSewnInOneGo) {
  for (StitchKind kind : {StitchKind::Satin, StitchKind::Fill}) {
    for (const Ring& shape : {letter_t(), letter_f(), letter_h(), plus_sign()})
      EXPECT_EQ(trims_of({area(kind, {shape})}), 0U) << static_cast<int>(kind) << ' ' << shape.size();
  }
}

TEST(OrderSearches, ASatinEndsWhereTheNextObjectBegins) {
  for (Point end : {Point{0, 10}, Point{200, 10}}) {
    // The line leads 80 straight outwards from one end of the crossbar, for example from (0, 10)
    // to (-80, 10). Without a trim, the satin must have finished at that very end.
    Point away = end + 80 * unit(end - Point{100, 10});
    EXPECT_EQ(trims_of({area(StitchKind::Satin, {letter_t()}), lines(StitchKind::Run, {{end, away}})}), 0U)
        << end.x;
  }
}

TEST(TrialSearch, AColumnCanBeLeftWithAStitchBackThatIsLongEnough) {
  auto exits = [](const Polyline& points) {
    Polyline found;
    for (const PieceRef& way : piece_end_candidates(points, {}, 3))
      if (way.extra_exit) found.push_back(*way.extra_exit);
    return found;
  };
  // From (6, 0) the thread can go back the whole last stitch to (0, 0) or half of it to (3, 0), as
  // both are at least 3 long. The repeated last point changes nothing. For a stitch of 5, half
  // would be 2.5 and is left out; a stitch of 2 offers no way back.
  EXPECT_EQ(exits({{9, 9}, {0, 0}, {6, 0}, {6, 0}}), (Polyline{{0, 0}, {3, 0}}));
  EXPECT_EQ(exits({{9, 9}, {0, 0}, {5, 0}}), (Polyline{{0, 0}}));
  EXPECT_EQ(exits({{9, 9}, {0, 0}, {2, 0}}), Polyline{});
  EXPECT_EQ(exits({{0, 0}, {6, 0}}), Polyline{});
}

TEST(TrialSearch, CountsTheCutsOfAnOrderAndLeavesNoTrace) {
  Scene scene({area(StitchKind::Satin, {rectangle(0, 0, 200, 20), rectangle(0, 100, 200, 20)})});
  const PieceGroup& bars = scene.stitches.groups.back();
  ASSERT_EQ(bars.size(), 2U);
  std::vector<PieceRef> ways{{0}, {1}};
  LetterChain no_letters;
  NearLetters letters(bars, no_letters, true);
  TriedGaps tried;
  // The linker starts at the far end of the first bar, so reaching that bar's start means
  // travelling back along it.
  Point far_end = bars[0].points.back(), start = bars[0].points.front();
  TrialLinker linker({scene.context, bars, ways, far_end, false, letters, [](Point) { return false; }},
                     tried);

  LinkResult result = linker.link_pieces(Indices{0, 1});
  // The bar hides the way to its own start, so only the second piece, at position 1, needs a cut.
  // In the reverse order below, both positions do.
  EXPECT_EQ(result.positions, Indices{1});
  EXPECT_EQ(result.cuts, 2U);
  // A trial counts pieces as sewn while it runs and must take them back afterwards. Otherwise the
  // crossings, the hidden ways and the next order tried with this linker would be wrong.
  EXPECT_TRUE(scene.context.sewn().empty());
  EXPECT_EQ(scene.context.sewn().count_crossings({0, 10}, {200, 10}), 0U);
  EXPECT_TRUE(scene.context.find_travel(far_end, start, false, false).points) << "the bar hides thread again";
  EXPECT_EQ(linker.link_pieces(Indices{1, 0}).positions, (Indices{0, 1}));
}

TEST(TrialSearch, NeighbouringLettersAreBridgedWithinTheirDistance) {
  auto stem = [](double x, double y) {
    StitchPiece piece;
    // The stem zigzags between x and x + 20. The second one is set 2 higher, so its left points
    // lie level with the right points of the first, exactly 28 - 20 = 8 away.
    for (int i = 0; i < 40; ++i) piece.points.push_back({x + 20 * (i % 2), y + 2 * i});
    piece.direction = false;
    return piece;
  };
  PieceGroup stems{stem(0, 0), stem(28, 2)};  // 0.8 mm apart, and the end of one far from the other's start
  auto bridged = [&](std::size_t second_letter, double within, bool is_plain) {
    LetterChain letters{{0, second_letter}, {within, within}};
    return NearLetters(stems, letters, is_plain).can_bridge({0}, {1});
  };
  EXPECT_TRUE(bridged(1, 8, true));
  EXPECT_FALSE(bridged(1, 7.9, true));
  EXPECT_FALSE(bridged(0, 8, true));
  EXPECT_FALSE(bridged(1, 8, false));
}

TEST(TrialSearch, HugeDesignsGetFewerAttempts) {
  // An object whose cost is huge gets no attempts, and its neighbours still get the same number as
  // each other.
  EXPECT_EQ(attempts_allowed(std::vector{1e5, 0.0}), (Indices{50, 50}));
  EXPECT_EQ(attempts_allowed(std::vector{6e7, 1e9, 4e7}), (Indices{3, 0, 3}));
}

/// Its back is 10 mm wide, and each of its teeth 3 mm wide and 20 mm long.
Ring comb(int teeth, double from_tooth_to_tooth) {
  Ring ring{{0, 0}, {0, 100}};
  for (int i = 0; i < teeth; ++i) {
    double x = i * from_tooth_to_tooth;
    for (Point corner : {Point{x, 300}, {x + 30, 300}, {x + 30, 100}}) ring.push_back(corner);
    // Leads to the foot of the next tooth, or after the last tooth down to the back's lower edge,
    // from where the ring closes along y = 0.
    ring.push_back({i + 1 < teeth ? x + from_tooth_to_tooth : x + 30, i + 1 < teeth ? 100.0 : 0.0});
  }
  return ring;
}

TEST(FillOrder, ACombIsSewnWithoutACut) {
  EXPECT_EQ(trims_of({area(StitchKind::Fill, {comb(12, 50)})}), 0U);
  EXPECT_EQ(trims_of({area(StitchKind::Fill, {comb(3, 450)})}), 0U) << "the thread hides for 70 mm";
}

TEST(FillOrder, BeatsNearestFirstAndEndsWhereTheObjectHasTo) {
  // Twelve pieces in a row, five of which are as long as travel may be.
  double size = PlanSettings{}.travel_limit / 5;
  // The area reaches 100 beyond the row on each side, so ways along the row stay inside the
  // object.
  Scene scene({area(StitchKind::Fill, {rectangle(-100, -100, 12 * size + 200, 200)})});
  PieceGroup pieces;
  for (int i = 0; i < 12; ++i) pieces.push_back(reversed_points({{size * i, 0}, {size * (i + 1), 0}}));
  auto search = [&](double from, std::optional<Point> end, std::size_t steps) {
    return fill_order_search({.pieces = pieces,
                              .from = Point{from * size, 0},
                              .can_travel = true,
                              .allow_own = true,
                              .end = end,
                              .most_steps = steps},
                             scene.context);
  };
  for (std::optional<Point> end : {std::optional<Point>{}, std::optional<Point>{{5, 5}}}) {
    // From 7.1 the right end is 4.9 pieces away, just within the travel limit of 5, while the left
    // end is 7.1 away and out of reach. The search must first go to piece 11 and sweep back;
    // starting with the nearest piece would leave others behind.
    std::vector<PieceRef> order = search(7.1, end, 60).value();
    for (std::size_t i = 0; i < order.size(); ++i) EXPECT_TRUE(order[i].piece == 11 - i && order[i].reversed);
  }
  EXPECT_EQ(search(0, {}, 60).value().back().piece, 11U) << "nearest first is as good";
  // Without any steps to spend, the search returns no order at all.
  EXPECT_FALSE(search(7.1, {}, 0));
}

}  // namespace
}  // namespace purnel
