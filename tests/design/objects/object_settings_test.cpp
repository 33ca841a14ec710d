/*
 * Checks values worked out from an object without sewing it: the point at a fraction of its
 * outline, the box that holds its stitches, and the settings of motif, tartan and photo patterns.
 * Lengths in the settings are in millimetres and become ten times as large where they turn into
 * coordinates.
 */
#include <gtest/gtest.h>

#include <limits>

#include "design/drawing.h"
#include "design/objects/object_bounds.h"
#include "design/objects/outline_point.h"
#include "design/objects/pattern_settings.h"
#include "params/text/settings_text.h"

namespace purnel {
namespace {

TEST(OutlinePoint, LiesAtAFractionOfTheLength) {
  DesignObject two_lines = lines(StitchKind::Run, {{{9, 9}}, {{0, 0}, {30, 0}, {30, 10}}});
  DesignObject closed = lines(StitchKind::Run, {rectangle(0, 0, 100, 50)});
  closed.outline.lines[0].closed = true;
  // Of two equally large rings the later one counts.
  DesignObject rings = area(StitchKind::Fill, {rectangle(500, 0, 100, 50), rectangle(0, 0, 100, 50)});
  struct Case {
    const DesignObject& object;
    double fraction;
    Point point;
  };
  // Fractions wrap round, so 1 is the start again even on an open line, and 1.25 and -0.75 both
  // mean 0.25. Half of the longer line's 40 is (20, 0); half of the closed rectangle's 300 is 150,
  // at (100, 50).
  const std::vector<Case> cases = {
      {two_lines, 0.5, {20, 0}}, {two_lines, 1, {0, 0}}, {two_lines, 0.75, {30, 0}}, {closed, 0.5, {100, 50}},
      {rings, 0.5, {100, 50}},   {rings, 1.25, {75, 0}}, {rings, -0.75, {75, 0}},
  };
  for (const Case& c : cases)
    EXPECT_EQ(outline_point_at(c.object.outline, c.fraction), c.point) << c.fraction;
  EXPECT_EQ(outline_point_at(area(StitchKind::Fill, {}).outline, 0), std::nullopt);
}

TEST(ObjectBounds, HoldAllStitches) {
  struct Case {
    const char* params;
    double reach_of_area;
    double reach_of_line;  // 0.5 mm wide
  };
  // A satin of w=4 is 40 wide and reaches 20 to each side of its line. With pos=100 a line's satin
  // lies wholly on one side, and the box allows 40 all round.
  const std::vector<Case> cases = {
      {"fill", 0, 2.5},
      {"satin", 0, 2.5},
      {"satin w=4 pos=100", 0, 40},
      {"satin border w=4", 20, 20},
      {"satin border", 10, 2.5},
      {"blanket", 0, 25},
      {"applique", 15, 2.5},
      {"applique pos=100", 22.5, 2.5},   // a quarter of the width off the middle, not more
      {"applique w=1 pos=100", 5, 2.5},  // too narrow to be off at all
  };
  for (const Case& c : cases) {
    DesignObject shape = area(StitchKind::Fill, {rectangle(0, 0, 100, 50)});
    DesignObject line = lines(StitchKind::Fill, {{{0, 0}, {100, 50}}});
    shape.params = line.params = parse_params(c.params);
    auto grown = [](double reach) { return Box{{-reach, -reach}, {100 + reach, 50 + reach}}; };
    EXPECT_EQ(object_bounds(shape), grown(c.reach_of_area)) << c.params;
    EXPECT_EQ(object_bounds(line), grown(c.reach_of_line)) << c.params;
  }
  // Without an outline the box is turned inside out, so compare min with max before using its
  // size.
  Box nothing = object_bounds(lines(StitchKind::Satin, {}));
  EXPECT_GT(nothing.min.x, nothing.max.x);
}

TEST(PatternSettings, AMotifStartsAtItsTilesCorner) {
  DesignObject object;
  EXPECT_FALSE(object_motif(object));
  // Seen from the smallest x and y, (3, 4), the second point is (5, 2) mm away, hence (50, 20),
  // which is also the tile's size. The empty line is kept.
  object.params.motif = {{{3, 4}, {8, 6}}, {}};
  std::optional<Motif> motif = object_motif(object);
  ASSERT_TRUE(motif);
  EXPECT_EQ(motif->lines, (std::vector<Polyline>{{{0, 0}, {50, 20}}, {}}));
  EXPECT_EQ((Point{motif->tile_w, motif->tile_h}), (Point{50, 20}));
  EXPECT_EQ(motif->layout, TileLayout::Brick);

  object.params.tile = {10, 10};
  EXPECT_EQ(object_motif(object)->tile_h, 100);
  object.params.tile = {10, std::numeric_limits<double>::infinity()};
  EXPECT_FALSE(object_motif(object));
  object.params.tile = {10, 10};
  // Two lines of a single point each leave nothing to draw, though together they span a tile.
  object.params.motif = {{{3, 4}}, {{8, 6}}};
  EXPECT_FALSE(object_motif(object));
}

TEST(PatternSettings, ATartanWithoutASettTakesTwoShadesOfItsThread) {
  DesignObject object;
  using Sett = std::vector<std::pair<Rgb, double>>;
  // The second shade lies halfway to white: 0x1d is 29, and (29 + 255) / 2 = 142 is 0x8e. Halves
  // round up, as 0 becomes 128 below.
  EXPECT_EQ(tartan_sett(object, {0x1d, 0x22, 0x38}),
            (Sett{{{0x1d, 0x22, 0x38}, 4}, {{0x8e, 0x91, 0x9c}, 2}}));
  EXPECT_EQ(tartan_sett(object, {255, 0, 255}).at(1).first, (Rgb{255, 128, 255}));
  // A sett that is given but empty stays empty; the two shades stand in just for one that isn't
  // given.
  object.params.sett = Sett{};
  EXPECT_TRUE(tartan_sett(object, red).empty());
}

TEST(PatternSettings, PhotoRowsKeepTheirDistance) {
  DesignObject object;
  EXPECT_EQ(photo_object_settings(object).spacing, 1.6);
  object.params.spacing = 0.5;
  EXPECT_EQ(photo_object_settings(object).spacing, 0.8);
  object.params.spacing = 6;
  EXPECT_EQ(photo_object_settings(object).spacing, 4);
}

}  // namespace
}  // namespace purnel
