/*
 * Checks which labels become layers, in what order, and which are left out as background or for
 * not matching a fixed colour. The tests share one constant drawing and differ only in the
 * options, which also supply the named colours. A layer entry holds a rank and a label, so the
 * expected lists show both the order and any gaps in the ranks.
 */
#include "tracer/layers/choose_layers.h"

#include <gtest/gtest.h>

#include "tracer/label_sketch.h"

namespace purnel {
namespace {

using namespace inks;
using Layers = std::vector<LayerEntry>;

/// Two whites around a black ring that holds white and red; no pixel is blue.
const LabelSketch badge({"0000003", "0111113", "0102013", "0111110", "0000000"},
                        {white, black, red, {245, 245, 245}, blue});

LayerChoice choice_for(const TraceOptions& options) {
  return choose_layers(badge.quantised, grid_of(badge.picture), options, NamedColours::of(options));
}

TEST(ChooseLayers, OrdersBySizeOrStackedByLuma) {
  const LayerChoice plain = choice_for({});
  // The areas are 19, 12, 3 and 1 pixels for labels 0, 1, 3 and 2. Ranks are indexed by label, so
  // label 3 has rank 2.
  EXPECT_EQ(plain.to_trace, (Layers{{0, 0}, {1, 1}, {2, 3}, {3, 2}}));
  EXPECT_EQ(plain.ranks, (std::vector<std::size_t>{0, 1, 3, 2, no_rank}));
  EXPECT_EQ(plain.boxes[1], (PixelBox{1, 1, 6, 4}));
  EXPECT_FALSE(plain.boxes[4]);
  EXPECT_EQ(choice_for({.stacked = true}).to_trace, (Layers{{0, 0}, {1, 3}, {2, 2}, {3, 1}}));
  // Without the white around it black is the largest, and the order begins at its end.
  EXPECT_EQ(choice_for({.stacked = true, .use_background = true, .keep_enclosed_background = true}).to_trace,
            (Layers{{0, 1}, {1, 2}, {2, 0}}));
}

TEST(ChooseLayers, LeavesOutTheBackground) {
  // The near white goes with the white, and the layers that remain keep ranks 1 and 3 instead of
  // closing up.
  EXPECT_EQ(choice_for({.use_background = true}).to_trace, (Layers{{1, 1}, {3, 2}}));
  EXPECT_EQ(choice_for({.background_colour = "#1e0000", .use_background = true}).to_trace,
            (Layers{{0, 0}, {2, 3}, {3, 2}}));
  const LayerChoice enclosed = choice_for({.use_background = true, .keep_enclosed_background = true});
  EXPECT_EQ(badge.rows(enclosed.erased_labels.value()),
            (LabelSketch::Rows{".......", ".11111.", ".10201.", ".11111.", "......."}));
}

TEST(ChooseLayers, KeepsOnlyFixedColoursAndReportsTheMissing) {
  // A red of 30 still matches black, while 31 is expected back as unmatched, with its leading
  // space kept. Blue is in the palette but has no pixel, so it counts as missing too.
  const LayerChoice fixed = choice_for({.fixed_colours = {"#1e0000", " #1F0000", hex_text(blue)}});
  EXPECT_EQ(fixed.to_trace, (Layers{{1, 1}}));
  EXPECT_EQ(fixed.unmatched_colours, (std::vector<std::string>{" #1F0000", hex_text(blue)}));
  EXPECT_FALSE(fixed.background_only);
  EXPECT_TRUE(choice_for({.fixed_colours = {"#ffffff"}, .use_background = true}).background_only);
  // Green matches nothing, which must not be mistaken for a match with the background.
  EXPECT_FALSE(choice_for({.fixed_colours = {"#00ff00"}, .use_background = true}).background_only);
}

TEST(LumaLevels, AreNearlyTheExtremesOfPaperAndInk) {
  const RgbaImage ramp = pixel_picture(200, 1, [](double x, int) { return rounded_rgb({x, x, x}); });
  LabelMap labels(200, 0);
  // The ramp ends at 199, so four brighter pixels are passed over. No pixel has label 1, and the
  // second level is 0.
  EXPECT_EQ(luma_levels(ramp, labels), (std::array<double, 2>{195, 0}));
  std::fill_n(labels.begin(), 100, 1);
  // Now each label has 100 pixels: two are brighter than 197 and one is darker than 1.
  EXPECT_EQ(luma_levels(ramp, labels), (std::array<double, 2>{197, 1}));
}

}  // namespace
}  // namespace purnel
