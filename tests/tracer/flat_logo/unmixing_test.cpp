/*
 * Checks how each cell of a logo is read as shares of the palette's colours. The difficulty is
 * that grey is both a colour and a mix of black and white. A first reading keeps such
 * alternatives, the neighbouring cells then support or reject them, and unmix_colours gives the
 * weights per colour and the cells it reassigned. For lossy pictures, restore_colours first
 * repairs the cells in place and returns inks that the palette lacked. The index into a palette is
 * its order here, with white and transparent after the given colours.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "geom/box.h"
#include "support/painted_picture.h"
#include "tracer/flat_logo/unmixing/alternative_support.h"
#include "tracer/flat_logo/unmixing/restored_colours.h"
#include "tracer/flat_logo/unmixing/unmix.h"

namespace purnel {
namespace {

constexpr Rgb black = {0, 0, 0}, grey = {128, 128, 128};

/// Black, grey, white, transparent.
const std::vector<LogoColour> greys = unmix_palette(std::vector{black, grey}, true);

/// Columns of these grey levels.
LogoPicture columns(const std::vector<int>& levels, std::uint32_t height) {
  auto paint_at = [&](Point p) {
    // The factor copies a level into all three channels: 128 becomes 0x808080. Painted with one
    // sample, each level fills one column without blending.
    return rgb_from_number(0x010101U * levels.at(static_cast<std::size_t>(p.x)));
  };
  return build_logo_picture(painted_picture(static_cast<std::uint32_t>(levels.size()), height, paint_at, 1),
                            1);
}

TEST(Mixtures, GiveTheSharesOfTwoOrThreeColours) {
  const std::vector<LogoColour> palette = unmix_palette(std::vector<Rgb>{{255, 0, 0}, {0, 0, 255}}, true);
  const std::vector<Mixture> table = build_mixture_table(palette);
  for (std::array<double, 4> shares :
       {std::array{0.5, 0.5, 0.0, 0.0}, {0.7, 0, 0, 0.3}, {0.2, 0.3, 0.5, 0}}) {
    LogoColour colour;
    for (std::size_t i = 0; i < 4; ++i) colour = colour + palette[i] * shares[i];
    // The second and third arguments are the single colour to beat: its squared distance and its
    // index, here red, the first of the palette.
    const MixtureFit fit = best_mixture(colour, squared_distance(colour, palette[0]), 0, table);
    // Taking the found weights off the shares must leave zeros, which checks indices and weights
    // at once.
    for (auto [index, weight] : fit.best) shares[index] -= weight;
    for (double rest : shares) EXPECT_NEAR(rest, 0, 1e-6);
    EXPECT_NEAR(fit.residual, 0, 1e-9);
    EXPECT_TRUE(fit.alternatives.empty());
  }
  // Two equal colours have no line between them on which a share could be measured, so the pair is
  // left out of the table.
  EXPECT_TRUE(build_mixture_table(std::vector{palette[0], palette[0]}).empty());
}

TEST(Mixtures, KnowThatGreyMayBeBlackAndWhite) {
  // Grey itself fits with a residual of 0, so it stays the best reading. Black and white, at about
  // half each, fit as well and are kept as the alternative.
  const MixtureFit fit = best_mixture(greys[1], 0, 1, build_mixture_table(greys));
  EXPECT_EQ(fit.best.count, 1);
  ASSERT_EQ(fit.alternatives.size(), 1U);
  EXPECT_EQ(fit.alternatives[0].components[0].index, 0);
  EXPECT_EQ(fit.alternatives[0].components[1].index, 2);
}

TEST(MemberColours, AnswerAsALookAtEveryShadeWould) {
  std::mt19937 random(1);
  auto shade = [&] {
    // Levels below 0.125 crowd the shades together in all four channels, where a search that looks
    // into too few neighbours would be noticed.
    auto level = [&] { return static_cast<float>(random() % 1000) / 8000; };
    return LogoPixel{level(), level(), level(), level()};
  };
  std::vector<LogoPixel> shades(500);
  std::ranges::generate(shades, shade);
  const MemberColours members(shades);
  for (int i = 0; i < 1000; ++i) {
    const LogoColour colour = shade().colour();
    EXPECT_EQ(members.contains_near(colour), std::ranges::any_of(shades, [&](LogoPixel one) {
                return is_same_colour(one.colour(), colour);
              }));
  }
}

TEST(AlternativeSupport, CountsTheStepsToBothEnds) {
  struct Case {
    const char* what;
    std::vector<int> levels;  // the cell in question is the fourth
    std::size_t first, second;
    std::size_t distance;  // 0: no support
  };
  // The fourth cell is read as a mix of the two given colours, and the cells beside it must lead
  // to both. At the soft edge, black and white are each two steps away. Beside a grey area the way
  // to the left stops at 128, so black is not supported. In the last case the cells go on past
  // grey to 60, which speaks against an edge between grey and white.
  for (const Case& c : {Case{"a sharp edge", {0, 0, 0, 128, 255, 255, 255}, 0, 2, 1},
                        Case{"a soft edge", {0, 0, 60, 128, 190, 255, 255}, 0, 2, 2},
                        Case{"a slope that stops short", {70, 70, 70, 128, 255, 255, 255}, 0, 2, 7},
                        Case{"grey beside white", {128, 128, 128, 128, 255, 255, 255}, 0, 2, 0},
                        Case{"the edge of a grey area", {255, 128, 128, 190, 255, 255, 255}, 0, 2, 0},
                        Case{"the same, read rightly", {128, 128, 128, 190, 255, 255, 255}, 1, 2, 7},
                        Case{"a slope that goes on to black", {0, 0, 60, 190, 255, 255, 255}, 1, 2, 0}}) {
    const LogoPicture picture = columns(c.levels, 1);
    FirstReading reading(picture, greys);
    // Which of two exact pairs is the best is a matter of rounding: ask for the case's own against the other.
    MixtureFit& fit = reading.fits.at(reading.cells[3].fit);
    ASSERT_EQ(fit.alternatives.size(), 1U) << c.what;
    if (fit.alternatives[0].components[0].index != c.first) std::swap(fit.best, fit.alternatives[0]);
    ASSERT_EQ(fit.alternatives[0].components[1].index, c.second) << c.what;
    // The four empty sets, one per palette colour, mean that no shade is known yet to belong to a
    // colour, so the neighbours alone count.
    const auto supported = supported_alternatives(reading, std::vector<MemberColours>(4), 3);
    EXPECT_EQ(supported.empty() ? 0 : supported[0].distance, c.distance) << c.what;
  }
}

TEST(Unmixing, ReadsAShortGreyLineBetweenBlackAndWhiteAsTheirEdge) {
  const std::vector<int> levels = {0, 0, 0, 128, 255, 255, 255};
  const UnmixResult edge = unmix_colours({columns(levels, 12), greys});
  ASSERT_EQ(edge.reassigned.size(), 12U);
  // Cell 10 is the fourth of the second row, 7 + 3. The entry keeps the weights from before the
  // change, all grey, while the result below has them split between black and white.
  EXPECT_EQ(edge.reassigned[1].cell, 10U);
  EXPECT_EQ(edge.reassigned[1].weights, (std::vector<float>{0, 1, 0, 0}));
  EXPECT_EQ(edge.weights[1][3], 0);
  EXPECT_NEAR(edge.weights[0][3], 0.5, 0.01);
  EXPECT_NEAR(edge.weights[2][3], 0.5, 0.01);

  // One more row and the same column counts as a drawn grey line. Twelve cells are still an edge,
  // thirteen are not.
  const UnmixResult line = unmix_colours({columns(levels, 13), greys});
  EXPECT_TRUE(line.reassigned.empty());
  EXPECT_EQ(line.weights[1][3], 1);
}

TEST(Unmixing, ReadsAFlatTintAlikeUpToItsEdge) {
  // By itself, the last dark grey would pass for the edge between black and white.
  const UnmixResult tint = unmix_colours({columns({0, 0, 0, 70, 70, 70, 70, 70, 255, 255, 255}, 8), greys});
  // As a mix of black and the palette's grey, 70 would be only 70 / 128 or 0.55 grey. An even area
  // counts as one colour instead, and its last column must not differ from the others.
  for (std::size_t cell = 3; cell <= 7; ++cell) EXPECT_NEAR(tint.weights[1][cell], 1, 0.01) << cell;
}

TEST(Unmixing, ReadsASoftShadeAsOneColourAndItsEdgeAsHalfOfIt) {
  const UnmixResult shade =
      unmix_colours({columns({0, 0, 0, 79, 158, 162, 166, 170, 174, 178, 216, 255, 255, 255}, 8), greys});
  for (std::size_t cell = 4; cell <= 9; ++cell) EXPECT_NEAR(shade.weights[1][cell], 1, 0.1) << cell;
  // 79 is half of 158, on the way from black, and 216 lies midway between 178 and 255. Each edge
  // is thus measured against the shade beside it, not against the palette's grey.
  for (std::size_t edge : {3, 10}) EXPECT_NEAR(shade.weights[1][edge], 0.5, 0.06) << edge;
}

TEST(Unmixing, ReadsSeeThroughWhiteAsNoGrey) {
  RgbaImage wing = painted_picture(
      8, 8, [](Point) { return paper_white; }, 1);
  for (std::size_t y = 0; y < 8; ++y) {
    // The alpha runs from 110 to 124, about half of 255. Multiplied by it, white comes close to
    // the grey of 128, and the alpha is what tells them apart.
    for (std::size_t x = 0; x < 8; ++x) wing.at(x, y)[3] = static_cast<std::uint8_t>(110 + 2 * x);
  }
  const UnmixResult read = unmix_colours({build_logo_picture(wing, 1), greys});
  EXPECT_LT(std::ranges::max(read.weights[1]), 0.1);
}

TEST(Unmixing, LeavesNoGreyRimAroundBlackOnWhite) {
  const UnmixResult ring = unmix_colours({build_logo_picture(ring_picture(black, paper_white), 1), greys});
  // The ring's soft rim passes through all greys on its way from black to white, so some grey may
  // remain, but less than a quarter in any cell.
  EXPECT_LT(std::ranges::max(ring.weights[1]), 0.25);
}

TEST(Unmixing, FindsNoiseTooVaried) {
  std::mt19937 random(1);
  const RgbaImage noise = painted_picture(
      400, 400, [&](Point) { return rgb_from_number(static_cast<std::uint32_t>(random())); }, 1);
  EXPECT_TRUE(is_too_varied(build_logo_picture(noise, 1), greys));
  // Cells of 2 × 2 pixels are a quarter as many, 40,000 instead of 160,000, and as averages they
  // differ less from each other.
  EXPECT_FALSE(is_too_varied(build_logo_picture(noise, 2), greys));
}

TEST(RestoredColours, AreThoseOfTheAreasAroundButForAThinLine) {
  // The noise around 255 and 150 is to be levelled, and the 128 beside the edge belongs to the
  // grey area. The edge cells 200 and 204 are true mixtures and stay. So does the single column of
  // 60, although no palette colour is near it.
  const std::vector<int> noisy = {255, 250, 255, 252, 255, 200, 128, 155, 146, 150,
                                  152, 150, 204, 255, 249, 255, 60,  255, 251, 255},
                         clean = {255, 255, 255, 255, 255, 200, 150, 150, 150, 150,
                                  150, 150, 204, 255, 255, 255, 60,  255, 255, 255};
  LogoPicture picture = columns(noisy, 5);
  picture.lossy = true;
  restore_colours(picture, unmix_palette(std::vector<Rgb>{{150, 150, 150}, {100, 100, 100}}, true));
  for (std::size_t x = 0; x < clean.size(); ++x) {
    // Index 40 starts the middle one of five rows of 20, away from the upper and lower border.
    EXPECT_NEAR(straight_colour(picture.pixels[40 + x]).r, clean[x], 0.01) << x;
  }
  EXPECT_TRUE(picture.flat[42]);
}

/// Each block of four pixels gets one colour, but keeps its light, as in a JPEG file.
RgbaImage with_coarse_colours(RgbaImage picture) {
  picture.lossy = true;
  auto light_of = [](RealRgb colour) { return dot(colour, {0.299, 0.587, 0.114}); };
  for (std::uint32_t y = 0; y < picture.height; y += 2) {
    for (std::uint32_t x = 0; x < picture.width; x += 2) {
      // Pointers to the four pixels of a block, so width and height must be even.
      const std::array block = {picture.at(x, y), picture.at(x + 1, y), picture.at(x, y + 1),
                                picture.at(x + 1, y + 1)};
      RealRgb mean;
      for (const std::uint8_t* pixel : block) mean += real_rgb({pixel[0], pixel[1], pixel[2]}) / 4;
      for (std::uint8_t* pixel : block) {
        // Read before the pixel is overwritten. The three factors of light_of add up to 1, so
        // adding this difference to all channels raises the light by just that much, apart from
        // rounding and clipping.
        const double lighter = light_of(real_rgb({pixel[0], pixel[1], pixel[2]})) - light_of(mean);
        const Rgb coarse = rounded_rgb(mean + RealRgb{lighter, lighter, lighter});
        std::ranges::copy(std::array{coarse.r, coarse.g, coarse.b}, pixel);
      }
    }
  }
  return picture;
}

/// "HHHHHHHH", of which the last letters may have another ink.
RgbaImage painted_word(Rgb ground, Rgb ink, Rgb last_ink, double last_from = 72) {
  auto paint_at = [&](Point p) {
    const double x = std::fmod(p.x, 9);
    const bool is_letter = holds({{9, 10}, {81, 22}}, p) && x < 7;
    // The left leg is 1 pixel wide, the right one 2, and the bar 2 high. As the pitch of 9 is odd,
    // letters fall differently on the blocks of two pixels and their colours are smeared unevenly.
    if (!is_letter || (x > 1 && x < 5 && (p.y < 15 || p.y > 17))) return ground;
    return p.x < last_from ? ink : last_ink;
  };
  return painted_picture(90, 32, paint_at, 1);
}

TEST(RestoredColours, OfSmallWordsAreThoseThatWereDrawn) {
  constexpr Rgb orange = {190, 110, 40}, green = {60, 100, 70}, pale = {230, 240, 240},
                dark_green = {11, 93, 59}, dark_grey = {51, 51, 51};
  struct Case {
    Rgb ground, ink;
    std::vector<Rgb> palette, new_inks;
  };
  // The first two words have inks that the palette knows, white being added to it, so nothing new
  // is reported. Grey could pass for thin black, and the dark green is about as dark as the dark
  // grey given; both must still be found as inks of their own.
  for (const Case& word : {Case{pale, orange, {pale, orange, green}, {}},
                           {green, paper_white, {green, orange}, {}},
                           {paper_white, grey, {black, orange}, {grey}},
                           {pale, green, {pale, orange}, {green}},
                           {paper_white, dark_green, {dark_grey}, {dark_green}}}) {
    const RgbaImage drawn = painted_word(word.ground, word.ink, word.ink);
    LogoPicture picture = build_logo_picture(with_coarse_colours(drawn), 1);
    const std::vector<Rgb> new_inks = restore_colours(picture, unmix_palette(word.palette, true));
    ASSERT_EQ(new_inks.size(), word.new_inks.size());
    for (std::size_t i = 0; i < new_inks.size(); ++i)
      EXPECT_LT(channel_distance(new_inks[i], word.new_inks[i]), 20);
    // The word as it was before its colours were smeared is the measure for the repaired cells.
    const LogoPicture expected = build_logo_picture(drawn, 1);
    double farthest = 0;
    for (std::size_t cell = 0; cell < picture.pixels.size(); ++cell)
      farthest =
          std::max(farthest, squared_distance(picture.pixels[cell].colour(), expected.pixels[cell].colour()));
    // The worst cell decides, not the mean, so a single letter left in a wrong colour fails.
    EXPECT_LT(std::sqrt(farthest), 0.1);
  }
}

TEST(RestoredColours, LeaveLettersOfASecondInkInTheirOwn) {
  constexpr Rgb red = {200, 30, 30}, dark_grey = {90, 90, 90}, blue = {0, 90, 200};  // equally dark
  // From 72 only the last letter is blue, from 54 the last three.
  for (auto [ink, blue_from] : {std::pair{red, 72}, {dark_grey, 54}}) {
    const RgbaImage word = painted_word(paper_white, ink, blue, blue_from);
    LogoPicture picture = build_logo_picture(with_coarse_colours(word), 1);
    restore_colours(picture, unmix_palette(std::vector{ink, blue}, true));
    for (std::size_t y = 10; y < 22; ++y) {
      // Column 72 is the thin left leg of the last letter, which shares its blocks with white
      // paper. Red and blue are equal in the dark grey, so a letter given that ink fails as well.
      const LogoColour colour = picture.pixels[y * 90 + 72].colour();
      EXPECT_GT(colour.b, colour.r) << y;
    }
  }
}

TEST(RestoredColours, AreNotThoseOfWordsOnARuleFromSideToSide) {
  constexpr Rgb green = {60, 100, 70};
  for (bool has_rule : {false, true}) {
    RgbaImage page = painted_word(paper_white, green, green);
    for (std::uint32_t x = 0; has_rule && x < page.width; ++x)
      std::ranges::copy(std::array{green.r, green.g, green.b}, page.at(x, 24));
    // The rule runs two rows below the letters through the full width. With it, the same word must
    // no longer be listed among the picture's words.
    LogoPicture picture = build_logo_picture(with_coarse_colours(page), 1);
    restore_colours(picture, unmix_palette(std::vector{green}, true));
    EXPECT_EQ(picture.words.empty(), has_rule);
  }
}

}  // namespace
}  // namespace purnel
