/*
 * Checks that pixel masks and label maps turn into the right outlines, by corner lists on small
 * cases and by pixel counts elsewhere. The noise test goes the other way and fills the contours
 * again to recover the mask. The layer test starts from one striped picture and changes its limits
 * and context step by step, so later expectations rest on earlier settings.
 */
#include <gtest/gtest.h>

#include <random>

#include "painted_layers.h"
#include "tracer/outlines/layer_contours.h"
#include "tracer/outlines/mask_contours.h"
#include "tracer/outlines/ring_spans.h"

namespace purnel {
namespace {

using Corners = std::vector<PixelCorner>;

TEST(MaskContours, WalksOutsidesClockwiseAndHolesTheOtherWay) {
  // Any value but 0 is inside, as the 9 shows. The last pixel touches the block only at a corner,
  // so it must form a contour of its own.
  std::vector<std::uint8_t> mask = {1, 1, 1, 0,  //
                                    1, 0, 9, 0,  //
                                    1, 1, 1, 0,  //
                                    0, 0, 0, 1};
  std::vector<PixelContour> contours = mask_contours(mask, 4, 4);
  ASSERT_EQ(contours.size(), 2u);
  EXPECT_EQ(contours[0].outer.points, (Corners{{0, 0}, {3, 0}, {3, 3}, {0, 3}}));
  // Areas are doubled and signed: 3 × 3 gives 18, and the hole of one pixel walked the other way
  // gives -2. The pixel count leaves the hole out, 9 - 1 = 8.
  EXPECT_EQ(contours[0].outer.doubled_area, 18);
  EXPECT_EQ(contours[0].pixel_count, 8u);
  ASSERT_EQ(contours[0].holes.size(), 1u);
  EXPECT_EQ(contours[0].holes[0].points, (Corners{{1, 2}, {2, 2}, {2, 1}, {1, 1}}));
  EXPECT_EQ(contours[0].holes[0].doubled_area, -2);
  EXPECT_EQ(contours[1].outer.points, (Corners{{3, 3}, {4, 3}, {4, 4}, {3, 4}}));
  // Sixteen cells cannot fill 4 × 5, and a mask of the wrong size yields no contours.
  EXPECT_TRUE(mask_contours(mask, 4, 5).empty());
}

TEST(MaskContours, EncloseEachPixelOfNoiseExactlyOnce) {
  std::mt19937 random(1);
  for (unsigned percent : {30, 55, 65, 85}) {
    std::vector<std::uint8_t> mask(60 * 40), painted(mask.size());
    for (std::uint8_t& cell : mask) cell = random() % 100 < percent;
    for (const PixelContour& contour : mask_contours(mask, 60, 40)) {
      std::uint64_t pixels = 0;
      for (PixelSpan span : spans_inside(contour_vertical_edges(contour))) {
        // Counting up instead of setting 1 reveals a pixel filled twice, and at() catches a span
        // outside the picture.
        for (int x = span.start; x < span.end; ++x, ++pixels) ++painted.at(span.y * 60 + x);
      }
      EXPECT_EQ(pixels, contour.pixel_count);
    }
    EXPECT_EQ(painted, mask) << percent;
  }
}

std::vector<std::uint64_t> pixel_counts(const std::vector<PixelContour>& contours) {
  std::vector<std::uint64_t> counts;
  for (const PixelContour& contour : contours) counts.push_back(contour.pixel_count);
  return counts;
}

TEST(LayerContours, FollowStackingAndLimits) {
  // Columns, ten pixels high: 2 of white, 4 of black, 3 of red, 2 of white, 1 of red.
  PaintedLayers layers(12, 10, [](Point at) { return Label("001111222002"[int(at.x)] - '0'); });
  layers.context.boxes[1] = PixelBox{2, 0, 6, 10};
  auto counts = [&](const LayerLimits& limits) {
    return pixel_counts(contours_of_layer(layers.context, {1, 1}, limits));
  };
  using Counts = std::vector<std::uint64_t>;
  EXPECT_EQ(contours_of_layer(layers.context, {1, 1}).at(0).outer.points.at(0), (PixelCorner{2, 0}));

  PixelMask taken(120);
  // Cells 36 to 47 are the whole of row 3, which cuts black into 3 and 6 rows of four pixels.
  std::fill_n(&taken[36], 12, 1);
  EXPECT_EQ(counts({.taken = taken}), (Counts{12, 24}));
  EXPECT_EQ(counts({.box = PixelBox{6, 0, 12, 10}}), Counts{});
  PixelRing upper_left{{{0, 0}, {5, 0}, {5, 4}, {0, 4}}}, strip{{{3, 0}, {4, 0}, {4, 9}, {3, 9}}};
  const PixelRing* exclusions[] = {&strip, &upper_left};
  // The boundary holds columns 2 to 4 of black in four rows, 12 pixels.
  EXPECT_EQ(counts({.boundary = &upper_left}), Counts{12});
  // The two rings overlap, and together they cover 12 + 5 = 17 of the 40 black pixels. Row 9 stays
  // free below the strip, so the other 23 hang together in one contour.
  EXPECT_EQ(counts({.exclusions = exclusions}), Counts{23});

  // Black now lies under the red beside it, but not under the red that stands alone.
  layers.options.stacked = true;
  // Black's 40 pixels gain the 30 of the three red columns beside them, beyond black's own box;
  // the lone red column adds nothing.
  EXPECT_EQ(counts({}), Counts{70});
  // Skipping is indexed by label: with red skipped, black no longer reaches under it.
  layers.context.skipped = {0, 0, 1, 0};
  EXPECT_EQ(counts({}), Counts{40});
}

}  // namespace
}  // namespace purnel
