/*
 * Follows a logo from colour shares to regions. Coverage turns the shares into a plane per layer,
 * spline fields make the planes continuous, zero lines run where one layer stops winning over the
 * others, and holes are handed to the rings around them. The fields are compared with a plain
 * computation, the rest with shapes whose measures are known.
 */
#include <gtest/gtest.h>

#include <random>

#include "geom/ring.h"
#include "support/painted_picture.h"
#include "support/rectangle.h"
#include "tracer/flat_logo/regions/holes.h"

namespace purnel {
namespace {

constexpr Rgb black = {0, 0, 0};

// Unmixes into black, white and transparent, in this order, so black is plane 0. The default
// layers name white, index 1, as the background.
LogoCoverage coverage_of(const RgbaImage& picture, const LogoLayers& layers = {1, true, {}}) {
  const LogoPicture cells = build_logo_picture(picture, 1);
  return clean_logo_coverage(unmix_colours({cells, unmix_palette(std::vector{black}, true)}), cells.grid,
                             layers);
}

TEST(LogoCoverage, IsBlurredOnlyWhenItsEdgesAreHard) {
  EXPECT_FALSE(coverage_of(ring_picture(black, paper_white)).hard_edged);
  EXPECT_FALSE(coverage_of(painted_picture(9, 9, [](Point) { return black; })).hard_edged);
  const LogoCoverage step =
      coverage_of(painted_picture(10, 3, [](Point p) { return p.x < 5 ? black : paper_white; }));
  EXPECT_TRUE(step.hard_edged);
  // Cell 5 is the first white one in the top row. Without the blur its share of black would be 0.
  EXPECT_NEAR(step.planes[0][5], 0.25066, 1e-5);
}

TEST(LogoCoverage, GivesEnclosedTransparencyToTheBackground) {
  const LogoCoverage ring = coverage_of(ring_picture(black, Paint()));
  // The cell in the middle of the ring is transparent but cannot be reached from outside, so it
  // becomes background. The corner stays transparent, layer 2.
  EXPECT_EQ(ring.layer_map[30 * 80 + 40], 1);
  EXPECT_EQ(ring.layer_map[0], 2);
}

TEST(LogoCoverage, CanCountWhiteAsAColour) {
  const LogoCoverage merged = coverage_of(ring_picture(black, paper_white), {1, false, 0});
  ASSERT_EQ(merged.planes.size(), 2U);
  // Black and white now share plane 0, so their shares add up to 1 in all cells, also along the
  // soft edges.
  EXPECT_NEAR(std::ranges::min(merged.planes[0]), 1, 1e-6);
}

TEST(SplineField, PassesThroughItsValues) {
  std::mt19937 random(1);
  for (PixelGrid grid : {PixelGrid{1, 5}, PixelGrid{2, 16}, PixelGrid{17, 40}}) {
    LargeList<double> values(grid.width * grid.height);
    for (double& value : values) value = static_cast<double>(random() % 101) / 100;
    const SplineField field(values, grid);
    const std::vector<Tap> across = bspline_taps(grid.width, 3), down = bspline_taps(grid.height, 3);
    for (std::size_t i = 0; i < values.size(); ++i) {
      // With three taps per cell, tap 3 * i + 1 falls on the centre of cell i, where the spline
      // must return the value it was built from.
      EXPECT_NEAR(field.at(across[3 * (i % grid.width) + 1], down[3 * (i / grid.width) + 1]), values[i],
                  1e-6);
    }
  }
}

TEST(LayerFields, TakeShortCutsThatChangeNothing) {
  const PixelGrid grid = {14, 11}, padded = {20, 17};
  std::mt19937 random(1);
  std::vector<CellPlane> planes(4, CellPlane(14 * 11));
  std::vector<LargeList<double>> with_border(4, LargeList<double>(20 * 17));
  // Outside the picture the last layer holds everything. The reference needs this border of 3
  // cells, as 14 + 6 = 20 and 11 + 6 = 17, because the fields reach beyond the grid.
  with_border[3].assign(20 * 17, 1);
  for (std::size_t cell = 0; cell < 14 * 11; ++cell) {
    // Four quarters make each cell's shares add up to 1 without rounding. The left half belongs
    // wholly to plane 0, where work can be skipped; the right half is random and needs the full
    // sum.
    for (int quarter = 0; quarter < 4; ++quarter) planes[cell % 14 < 7 ? 0 : random() % 4][cell] += 0.25F;
    for (std::size_t k = 0; k < 4; ++k)
      with_border[k][(cell / 14 + 3) * 20 + cell % 14 + 3] = planes[k][cell];
  }
  std::vector<SplineField> whole;
  for (const LargeList<double>& values : with_border) whole.emplace_back(values, padded);

  const LayerFields fields(planes, grid, 3);
  ASSERT_EQ(fields.factor(), 8U);
  const std::vector<Tap> across = bspline_taps(20, 8), down = bspline_taps(17, 8);
  std::vector<std::uint8_t> winners(across.size());
  for (std::size_t y = 0; y < down.size(); ++y) {
    fields.find_winners(y, winners);
    for (std::size_t x = 0; x < across.size(); ++x) {
      for (std::size_t k = 0; k < 4; ++k) {
        auto value = [&](std::size_t next) { return whole[(k + next) % 4].at(across[x], down[y]); };
        // A layer's margin is its value less the best of the other three. It is compared for
        // equality, so a short cut may not change even the last bit.
        const float margin = value(0) - std::max({value(1), value(2), value(3)});
        ASSERT_EQ(fields.margin(k, x, y), margin);
        ASSERT_EQ(winners[x] == k, margin > 0);
      }
    }
  }
}

TEST(ZeroLines, RunWhereTheEdgeWas) {
  LogoCoverage ring = coverage_of(ring_picture(black, paper_white));
  // The index 2 names the transparent layer as the one around the picture; at(0) takes the lines
  // of black.
  const std::vector<ZeroLine> lines = find_zero_lines(LayerFields(ring.planes, ring.grid, 2), 1, 0.3).at(0);
  ASSERT_EQ(lines.size(), 2U);
  EXPECT_FALSE(lines[0].is_hole);
  EXPECT_LT(signed_area(lines[0].points), 0);
  EXPECT_TRUE(lines[1].is_hole);
  for (const ZeroLine& line : lines) {
    for (Point point : line.points) EXPECT_NEAR(distance(point, {40, 30}), line.is_hole ? 10 : 20, 0.1);
  }
}

TEST(Holes, GoToTheSmallestRingAroundThem) {
  auto square = [](double at, double side, bool is_hole) {
    return ZeroLine{rectangle(at, at, side, side), side * side, is_hole};
  };
  // The hole at 6 lies within both outer squares and goes to the one of side 12, not that of side
  // 20. The hole at 30 lies in neither and is dropped.
  const std::vector<RawRegion> regions =
      assign_holes(0, {square(0, 20, false), square(2, 16, true), square(4, 12, false), square(6, 8, true),
                       square(30, 5, true)});
  ASSERT_EQ(regions.size(), 2U);
  EXPECT_EQ(regions[0].holes, Shape{rectangle(2, 2, 16, 16)});
  EXPECT_EQ(regions[1].holes, Shape{rectangle(6, 6, 8, 8)});
}

}  // namespace
}  // namespace purnel
