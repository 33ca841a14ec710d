/*
 * Paints small pictures from colour formulas and checks which ramps are found in them, then how a
 * found region grows over a blended pixel at its border. The helper carries a formula through
 * rounding and painting into the detector, whose result pairs a list of gradients with an index
 * per pixel. The growth test builds such a result by hand, and the call changes both it and the
 * label map in place.
 */
#include <gtest/gtest.h>

#include "tracer/gradients/detect_gradients.h"
#include "tracer/gradients/grow_gradients.h"
#include "tracer/label_sketch.h"

namespace purnel {
namespace {

using namespace inks;

template <class ColourAt>
GradientRegions gradients_of(ColourAt colour_at) {
  return detect_gradients(
      pixel_picture(120, 60, [&](double x, double y) { return rounded_rgb(colour_at(x, y)); }));
}

TEST(DetectGradients, DescribesASlantedRamp) {
  auto ramp = [](double x, double y) { return RealRgb{20 + x + y, 220 - x - y, 90}; };
  const GradientRegions found = gradients_of(ramp);
  ASSERT_EQ(found.gradients.size(), 1);
  EXPECT_EQ(found.gradients[0].stops.size(), 2);
  EXPECT_EQ(std::ranges::count(found.gradient_at, no_gradient), 0);
  // The formula takes whole pixel numbers while the gradient is read at pixel centres, hence the
  // added 0.5.
  for (Point pixel : {Point{0, 0}, {100, 7}, {119, 59}}) {
    EXPECT_LT(channel_distance(gradient_colour_at(found.gradients[0], pixel + Point{0.5, 0.5}),
                               ramp(pixel.x, pixel.y)),
              1);
  }
}

TEST(DetectGradients, PutsAStopAtAKink) {
  const GradientRegions found = gradients_of([](double x, double) {
    return RealRgb{2 * std::abs(x - 40), x, 0};
  });
  ASSERT_EQ(found.gradients.size(), 1);
  ASSERT_EQ(found.gradients[0].stops.size(), 3);
  // Positions run from the centre of the first column to that of the last, 119 apart, so the kink
  // at column 40 lies at 40 / 119 = 0.336.
  EXPECT_NEAR(found.gradients[0].stops[1].position, 40.0 / 119, 0.01);
}

TEST(DetectGradients, RefusesWhatIsNoSimpleRamp) {
  using ColourAt = RealRgb (*)(double, double);
  // The zigzag turns at x = 20, 40, 60, 80 and 100, which with both ends makes seven stops. The
  // steep case climbs 9 levels a pixel up to 243 and drops to 0 at y = 28.
  const std::pair<const char*, ColourAt> cases[] = {
      {"flat",
       [](double, double) {
         return RealRgb{9, 9, 9};
       }},
      {"two directions",
       [](double x, double y) {
         return RealRgb{x, y, 0};
       }},
      {"seven stops",
       [](double x, double) {
         return RealRgb{3 * std::abs(std::fmod(x, 40) - 20), x, 0};
       }},
      {"too steep to be smooth", [](double, double y) {
         return RealRgb{9 * std::fmod(y, 28), 0, 0};
       }}};
  for (const auto& [name, colour_at] : cases) EXPECT_TRUE(gradients_of(colour_at).gradients.empty()) << name;
}

TEST(DetectGradients, TakesTheLaterOfEqualRegionsFirst) {
  const GradientRegions found = gradients_of([](double x, double y) {
    return RealRgb{x, 0, y < 30 ? 0.0 : 200.0};
  });
  // Both halves have 3600 pixels; the lower one must get index 0.
  ASSERT_EQ(found.gradients.size(), 2);
  EXPECT_EQ(found.gradient_at.back(), 0);
  EXPECT_EQ(found.gradient_at.front(), 1);
}

TEST(GrowGradients, SplitsABlendedPixelAtTheMiddle) {
  for (const std::uint8_t level : {127, 128}) {
    LabelSketch row({".1000"}, {white, {level, level, level}});
    GradientRegions regions = {{{{{0, black}, {1, black}}, {0, 0}, {1, 0}}}, std::vector(5, no_gradient)};
    regions.gradient_at[0] = 0;
    grow_gradient_regions(row.picture, regions, row.quantised.labels);
    // 127 is nearer to the gradient's black, so the pixel joins and keeps label 1; 128 is nearer
    // to white, so it takes label 0 and stays outside.
    EXPECT_EQ(regions.gradient_at[1], level == 127 ? 0 : no_gradient);
    EXPECT_EQ(regions.gradient_at[2], no_gradient);
    EXPECT_EQ(row.quantised.labels[1], level == 127 ? 1 : 0);
  }
}

}  // namespace
}  // namespace purnel
