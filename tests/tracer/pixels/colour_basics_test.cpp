/*
 * Checks the colour arithmetic that other steps rest on: conversion to Oklab, the search for the
 * nearest colour, the clean-up of a palette and the colour along a gradient.
 */
#include <gtest/gtest.h>

#include "tracer/label_sketch.h"
#include "tracer/pixels/gradient.h"
#include "tracer/pixels/oklab.h"

namespace purnel {
namespace {

using namespace inks;

TEST(Oklab, HasThePublishedValues) {
  // Lightness runs to 100 here, so the values are a hundred times those on the usual scale of 0 to
  // 1.
  const std::pair<Rgb, Oklab> cases[] = {{white, {100, 0, 0}},
                                         {black, {0, 0, 0}},
                                         {{255, 0, 0}, {62.796, 22.486, 12.585}},
                                         {{0, 255, 0}, {86.644, -23.389, 17.950}},
                                         {{0, 0, 255}, {45.201, -3.246, -31.153}}};
  for (const auto& [colour, expected] : cases) {
    EXPECT_LT(distance(srgb_to_oklab(colour), expected), 0.002) << hex_text(colour);
    EXPECT_EQ(distance(srgb_to_oklab(colour), srgb_to_oklab(real_rgb(colour))), 0);
  }
}

TEST(Oklab, NearestIsTheFirstOfEqualsAndWeightedMindsTheHue) {
  const std::vector<Oklab> colours = {{50, 5, 0}, {60, 0, 0}, {60, 0, 0}};
  // The first colour is 5 away in hue, the others 10 in lightness. Weighting turns the choice
  // round, and the tie goes to index 1.
  EXPECT_EQ(nearest_oklab(colours, {50, 0, 0}), 0);
  EXPECT_EQ(nearest_oklab_weighted(colours, {50, 0, 0}), 1);
}

TEST(CompactPalette, KeepsEachUsedColourOnce) {
  QuantisedPicture picture{{3, 2, no_label, 4}, {blue, red, black, yellow, black}};
  compact_palette(picture);
  // Black stands at 2 and 4 and both labels become 0. The palette keeps its old order, not that of
  // the pixels.
  EXPECT_EQ(picture.palette, (std::vector{black, yellow}));
  EXPECT_EQ(picture.labels, (LabelMap{1, 0, no_label, 0}));
}

TEST(GradientColour, GoesFromStopToStopAndStaysBeyondTheEnds) {
  const LinearGradient gradient = {{{0, black}, {0.25, grey}, {1, white}}, {10, 0}, {50, 0}};
  // At x = 15 the position is 5/40 = 0.125, halfway to the stop at 0.25, hence 50.
  for (const auto& [x, level] : {std::pair(0.0, 0.0), {15, 50}, {35, 177.5}, {99, 255}}) {
    EXPECT_EQ(gradient_colour_at(gradient, {x, 7}).g, level);
  }
}

}  // namespace
}  // namespace purnel
