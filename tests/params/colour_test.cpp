/*
 * Checks how colours are read and written as hexadecimal text, how sRGB turns into Lab, and the
 * CIEDE2000 difference. The difference gets its Lab values directly, so an error in the conversion
 * can't make those cases fail.
 */
#include "params/colour.h"

#include <gtest/gtest.h>

#include "params/threads/colour_difference.h"

namespace purnel {
namespace {

TEST(Colour, ReadsSixHexadecimalDigits) {
  EXPECT_EQ(parse_hex_color("##ff8000"), (Rgb{255, 128, 0}));
  EXPECT_EQ(parse_hex_color("Ff8000"), (Rgb{255, 128, 0}));
  // A sign may lead a pair of digits, so "+f" gives 15, but "f+" and "-1" are refused below.
  EXPECT_EQ(parse_hex_color("#+f+f+f"), (Rgb{15, 15, 15}));
  // In UTF-8 "ééé" has six bytes, so its length alone doesn't rule it out.
  for (const char* bad : {"fff", "abc12", "abc1234", "#-1-1-1", "f+f+f+", "red", "ééé", ""}) {
    EXPECT_EQ(parse_hex_color(bad), std::nullopt) << bad;
  }
  EXPECT_EQ(hex_text({255, 128, 1}), "#ff8001");
}

TEST(Colour, LabOfKnownColours) {
  Lab red = srgb_to_lab({255, 0, 0});
  EXPECT_NEAR(red.l, 53.24, 0.05);
  EXPECT_NEAR(red.a, 80.09, 0.05);
  EXPECT_NEAR(red.b, 67.20, 0.05);
  Lab white = srgb_to_lab({255, 255, 255});
  EXPECT_NEAR(white.l, 100, 1e-9);
  EXPECT_NEAR(white.a, 0, 0.05);
  EXPECT_NEAR(white.b, 0, 0.05);
}

// Pairs that Sharma, Wu and Dalal published to find the usual mistakes in hue and rotation.
TEST(Colour, DifferenceMeetsReferencePairs) {
  struct Case {
    Lab first;
    Lab second;
    double difference;
  };
  // The third and fourth pairs differ by 0.0002 in one b, yet the result goes from 7.1792 to
  // 7.2195: their hues lie almost opposite, and the mean hue flips to the other side.
  const Case cases[] = {
      {{50, 2.6772, -79.7751}, {50, 0, -82.7485}, 2.0425},
      {{50, 0, 0}, {50, -1, 2}, 2.3669},
      {{50, 2.49, -0.001}, {50, -2.49, 0.0009}, 7.1792},
      {{50, 2.49, -0.001}, {50, -2.49, 0.0011}, 7.2195},
      {{50, 2.5, 0}, {50, 0, -2.5}, 4.3065},
      {{50, 2.5, 0}, {61, -5, 29}, 22.8977},
      {{60.2574, -34.0099, 36.2677}, {60.4626, -34.1751, 39.4387}, 1.2644},
      {{90.9257, -0.5406, -0.9208}, {88.6381, -0.8985, -0.7239}, 1.5381},
      {{2.0776, 0.0795, -1.135}, {0.9033, -0.0636, -0.5514}, 0.9082},
  };
  for (const Case& c : cases) {
    // The references have four decimals, so half of the last one is allowed.
    EXPECT_NEAR(ciede2000(c.first, c.second), c.difference, 5e-5);
    EXPECT_NEAR(ciede2000(c.second, c.first), c.difference, 5e-5);
    EXPECT_EQ(ciede2000(c.first, c.first), 0);
  }
}

}  // namespace
}  // namespace purnel
