/*
 * Checks how the settings of an object are turned into values ready for sewing: a fraction into a
 * point on its outline, and motif, tartan and photo settings into patterns. Each case sets a few
 * parameters on an object and calls the conversion directly, without compiling a design. Missing
 * settings get a default or no result, and lengths given in millimetres come back ten times as
 * large for points and tiles.
 */
#include <gtest/gtest.h>

#include <limits>

#include "design/drawing.h"
#include "design/objects/outline_point.h"
#include "design/objects/pattern_settings.h"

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
  // The lone point has no length, so the other line of 40 counts and 0.5 is 20 along it. A
  // fraction of 1 wraps round to the start even on an open line, and 1.25 and -0.75 both mean
  // 0.25, or 75 of the 300 round the ring.
  const std::vector<Case> cases = {
      {two_lines, 0.5, {20, 0}}, {two_lines, 1, {0, 0}}, {two_lines, 0.75, {30, 0}}, {closed, 0.5, {100, 50}},
      {rings, 0.5, {100, 50}},   {rings, 1.25, {75, 0}}, {rings, -0.75, {75, 0}},
  };
  for (const Case& c : cases)
    EXPECT_EQ(outline_point_at(c.object.outline, c.fraction), c.point) << c.fraction;
  EXPECT_EQ(outline_point_at(area(StitchKind::Fill, {}).outline, 0), std::nullopt);
}

TEST(PatternSettings, AMotifStartsAtItsTilesCorner) {
  DesignObject object;
  EXPECT_FALSE(object_motif(object));
  object.params.motif = {{{3, 4}, {8, 6}}, {}};
  std::optional<Motif> motif = object_motif(object);
  ASSERT_TRUE(motif);
  // The lines are moved so that their smallest x and y, 3 and 4, become 0. Without a tile size
  // their extent of 5 by 2 mm is used.
  EXPECT_EQ(motif->lines, (std::vector<Polyline>{{{0, 0}, {50, 20}}, {}}));
  EXPECT_EQ((Point{motif->tile_w, motif->tile_h}), (Point{50, 20}));
  EXPECT_EQ(motif->layout, TileLayout::Brick);

  object.params.tile = {10, 10};
  EXPECT_EQ(object_motif(object)->tile_h, 100);
  object.params.tile = {10, std::numeric_limits<double>::infinity()};
  EXPECT_FALSE(object_motif(object));
  object.params.tile = {10, 10};
  // Two lines of one point each hold no stitch, so there is no motif in spite of a valid tile.
  object.params.motif = {{{3, 4}}, {{8, 6}}};
  EXPECT_FALSE(object_motif(object));
}

TEST(PatternSettings, ATartanWithoutASettTakesTwoShadesOfItsThread) {
  DesignObject object;
  using Sett = std::vector<std::pair<Rgb, double>>;
  // The second shade lies half way to white, with halves rounded up: (0x22 + 255) / 2 = 144.5
  // gives 0x91.
  EXPECT_EQ(tartan_sett(object, {0x1d, 0x22, 0x38}),
            (Sett{{{0x1d, 0x22, 0x38}, 4}, {{0x8e, 0x91, 0x9c}, 2}}));
  EXPECT_EQ(tartan_sett(object, {255, 0, 255}).at(1).first, (Rgb{255, 128, 255}));
  // A sett that is present but empty stays empty; the default is only for one that was not set.
  object.params.sett = Sett{};
  EXPECT_TRUE(tartan_sett(object, red).empty());
}

TEST(PatternSettings, PhotoRowsKeepTheirDistance) {
  DesignObject object;
  EXPECT_EQ(photo_object_settings(object).spacing, 1.6);
  // Values are held between 0.8 and 4, and 1.6 is used when none is given.
  object.params.spacing = 0.5;
  EXPECT_EQ(photo_object_settings(object).spacing, 0.8);
  object.params.spacing = 6;
  EXPECT_EQ(photo_object_settings(object).spacing, 4);
}

}  // namespace
}  // namespace purnel
