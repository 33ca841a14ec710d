/*
 * Traces painted logos from end to end and checks the stack of shapes that comes out: their
 * number, order, colours, areas and nodes. A function gives the paint at a point, painted_picture
 * makes pixels of it, and trace_flat_logo returns shapes and a palette or throws a TraceError. A
 * traced background comes first and later shapes lie on top of it. Many pictures hold two things
 * that are nearly alike, such as a hyphen and a scrap, of which one must stay and the other go.
 */
#include "tracer/flat_logo/trace_flat_logo.h"

#include <gtest/gtest.h>

#include <array>
#include <numbers>
#include <random>

#include "base/parallel.h"
#include "geom/box.h"
#include "support/painted_picture.h"
#include "tracer/trace_error.h"

namespace purnel {
namespace {

using Palette = std::vector<Rgb>;
constexpr Rgb black = {0, 0, 0}, red = {220, 30, 30}, blue = {30, 60, 220}, yellow = {250, 240, 30};
// A limit on nodes that none of these pictures comes near, for tests that are about something
// else.
constexpr std::size_t plenty = 60'000;

// Gives the kind of the refusal, or nothing if the picture was traced. Other exceptions pass
// through and fail the test.
std::optional<TraceError::Kind> refusal_of(const RgbaImage& picture, const TraceOptions& options,
                                           std::size_t limit) {
  try {
    trace_flat_logo(picture, options, limit);
    return std::nullopt;
  } catch (const TraceError& error) {
    return error.kind();
  }
}

TEST(FlatLogo, StacksARingAsTwoCirclesOnTheBackground) {
  for (int samples : {8, 1}) {
    const TraceOutput trace = trace_flat_logo(ring_picture(black, paper_white, samples), {}, plenty);
    // The inside of the ring is a white circle laid on the black one, not a hole in it, which
    // makes three shapes with the sheet.
    ASSERT_EQ(trace.shapes.size(), 3U);
    EXPECT_EQ(trace.palette, (Palette{paper_white, black}));
    for (auto [index, radius] : {std::pair(1, 20), std::pair(2, 10)}) {
      const GeomPath& outline = trace.shapes[index].outline;
      ASSERT_EQ(outline.node_count(), 4U);
      // Outer outlines have a negative signed area, hence the minus before the root that turns an
      // area into a radius.
      EXPECT_NEAR(std::sqrt(-outline.subpaths[0].signed_area() / std::numbers::pi), radius, 0.08);
      for (const GeomNode& node : outline.subpaths[0].all_nodes()) EXPECT_EQ(node.kind, NodeKind::Smooth);
    }
  }
}

TEST(FlatLogo, ReachesAHairOverAnotherColour) {
  auto radius_on = [](Rgb ground) {
    auto paint_at = [&](Point p) {
      // The strip left of 5 stays white, so the sheet is white in both runs and blue is a shape of
      // its own between sheet and disc.
      return distance(p, {40, 30}) < 20 ? red : p.x > 5 ? ground : paper_white;
    };
    const TraceOutput trace = trace_flat_logo(painted_picture(80, 60, paint_at, 8), {}, plenty);
    const TracedShape& disc = *std::ranges::find(trace.shapes, red, &TracedShape::colour);
    return std::sqrt(-disc.outline.subpaths.at(0).signed_area() / std::numbers::pi);
  };
  // Over blue the disc is drawn 0.06 pixels wider than over the sheet, so that no gap shows where
  // two colours meet.
  EXPECT_NEAR(radius_on(blue) - radius_on(paper_white), 0.06, 0.015);
}

TEST(FlatLogo, GivesCornersBackAlsoOnLargerCells) {
  const Box box = {{10.25, 12.75}, {1080.5, 43.5}};
  const RgbaImage picture = painted_picture(
      1101, 60, [&](Point p) { return holds(box, p) ? red : Paint(); }, 4);
  const TraceOutput trace = trace_flat_logo(picture, {}, plenty);
  ASSERT_EQ(trace.shapes.size(), 1U);
  // The picture is wider than 1024, so its cells are 2 pixels wide, and 1101 / 2 rounds up to 551.
  EXPECT_EQ(trace.logo_extra.value().width, 551U);
  // The weight counts pixels of the picture, not cells: (1080.5 - 10.25) * (43.5 - 12.75) is about
  // 32,910, and 300 is less than 1% of it.
  EXPECT_NEAR(static_cast<double>(trace.shapes[0].weight), 1070.25 * 30.75, 300);
  ASSERT_EQ(trace.shapes[0].outline.node_count(), 4U);
  for (const GeomNode& node : trace.shapes[0].outline.subpaths[0].all_nodes()) {
    EXPECT_EQ(node.kind, NodeKind::Corner);
    // Each corner must lie within 0.3 pixels of the true edge, far less than the width of a cell.
    EXPECT_TRUE(holds(grown(box, 0.3), node.point) && !holds(grown(box, -0.3), node.point));
  }
}

TEST(FlatLogo, FindsAColourTooRareToCluster) {
  auto paint_at = [](Point p) {
    // The red patch is 16 of 10,000 pixels. Its inner 2 × 2 pixels are flat, which is enough for
    // it to be picked up afterwards as a missed colour.
    return holds({{50, 50}, {54, 54}}, p) ? red : p.x < 30 ? blue : paper_white;
  };
  EXPECT_EQ(trace_flat_logo(painted_picture(100, 100, paint_at), {}, plenty).palette,
            (Palette{paper_white, blue, red}));
}

TEST(FlatLogo, KeepsAThinOutline) {
  for (std::uint32_t side : {128, 512}) {
    const double middle = side / 2.0;
    auto paint_at = [&](Point p) {
      const double radius = distance(p, {middle, middle});
      // The outline stays 2 pixels wide while the picture grows, so its share shrinks from about
      // 3.9% of the small picture to just under 1% of the large one.
      return radius < 0.8 * middle - 2 ? red : radius < 0.8 * middle ? black : paper_white;
    };
    const Palette found = trace_flat_logo(painted_picture(side, side, paint_at), {}, plenty).palette;
    EXPECT_TRUE(std::ranges::any_of(found, [](Rgb colour) { return channel_distance(colour, black) < 40; }))
        << side;
  }
}

TEST(FlatLogo, KeepsDotsAndWhatBelongsToLettersButNoScraps) {
  // Hyphen and scrap have the same size, 12 × 3, so their places must decide: the hyphen stands
  // between two letters, the scrap by itself. The dot is alone too, but as high as it is wide.
  const Box stem = {{20, 20}, {27, 60}}, hyphen = {{35, 40}, {47, 43}}, letter = {{60, 40}, {79, 59}},
            eye = {{67, 47}, {72, 52}}, lone_dot = {{130, 20}, {137, 27}}, scrap = {{130, 50}, {142, 53}};
  // The second pair swaps ink and ground, since white letters on black must be treated alike.
  for (auto [ink, ground] : {std::pair(black, paper_white), std::pair(paper_white, black)}) {
    auto paint_at = [&](Point p) {
      const bool is_ink = std::ranges::any_of(std::array{stem, hyphen, letter, lone_dot, scrap},
                                              [&](const Box& box) { return holds(box, p); });
      return is_ink && !holds(eye, p) ? ink : ground;
    };
    TraceOptions options;
    options.speck_area = 1000;  // 10 × 10 pixels
    const TraceOutput trace = trace_flat_logo(painted_picture(160, 80, paint_at), options, plenty);
    std::vector<double> areas;
    for (const TracedShape& shape : trace.shapes) areas.push_back(static_cast<double>(shape.weight));
    // The sheet, the letter with its eye closed, the stem, the dot, the hyphen and the eye.
    const std::vector<double> expected = {12800, 361, 280, 49, 36, 25};
    ASSERT_EQ(areas.size(), expected.size());
    for (std::size_t i = 0; i < areas.size(); ++i) EXPECT_NEAR(areas[i], expected[i], 3);
  }
}

TEST(FlatLogo, KeepsLettersThatAreAsSmallAsSpecksWhereTheyMakeAWord) {
  auto is_ink = [](Point p, double width, bool has_top) {
    const bool is_inside = p.x > 0 && p.x < width && p.y > 0 && p.y < 12;
    // Strokes are 2 wide: a left stem, a foot and, if wanted, a top. The larger letter covers 24 +
    // 12 + 12 = 48 pixels, less than half a speck's limit.
    return is_inside && (p.x < 2 || p.y > 10 || (has_top && p.y < 2));
  };
  auto paint_at = [&](Point p) {
    // The letters stand 4 pixels apart. The last shape painted, at (30, 50), is the same as the
    // first letter but has no neighbours, so it must go.
    const bool is_letter = is_ink(p - Point{10, 10}, 8, true) || is_ink(p - Point{22, 10}, 7, false) ||
                           is_ink(p - Point{33, 10}, 8, true) || is_ink(p - Point{45, 10}, 7, false);
    return is_letter || is_ink(p - Point{30, 50}, 8, true) ? black : paper_white;
  };
  TraceOptions options;
  options.speck_area = 1000;  // 10 × 10 pixels
  const TraceOutput trace = trace_flat_logo(painted_picture(100, 80, paint_at), options, plenty);
  EXPECT_EQ(trace.shapes.size(), 1U + 4);  // the sheet and the word, without the speck below it
}

// Signed, because it is compared with the result of count_if.
constexpr std::ptrdiff_t letters = 8;

/// Whether a point lies on a word of thin letters, 12 high, that begin so far from each other.
bool is_in_word(Point p, double top, double pitch = 10) {
  // The place within the letter, counted from its left edge. It is negative to the left of the
  // word, where the box test below says no anyway.
  const double x = std::fmod(p.x - 10, pitch);
  const bool is_letter = holds({{10, top}, {10 + pitch * letters, top + 12}}, p) && x < 6.4;
  // An H that is 6.4 wide: two legs of 1.6 and a bar of 1.6 at half height. Few pixels are covered
  // fully by such strokes.
  return is_letter && (x < 1.6 || x > 4.8 || std::abs(p.y - top - 6) < 0.8);
}

TEST(FlatLogo, GivesAPaleWordBelowABlackNameItsOwnInk) {
  constexpr Rgb grey = {136, 136, 136};
  for (const auto& [ground, pitch] :
       {std::pair(Paint(paper_white), 10), {Paint(yellow), 10}, {Paint(), 10}, {Paint(paper_white), 25}}) {
    // At a pitch of 10 the last letter ends at 86.4 and the rule begins at 110.
    const double rule = 30 + pitch * letters;  // beside the word, as near as letters may stand
    auto paint_at = [&](Point p) {
      if (holds({{10, 10}, {90, 25}}, p) || holds({{rule, 40}, {rule + 30, 42}}, p)) return Paint(black);
      return is_in_word(p, 35, pitch) ? Paint(grey) : ground;
    };
    const TraceOutput trace = trace_flat_logo(painted_picture(220, 60, paint_at), {}, plenty);
    // Grey on white is also a mixture of black and white, so the word could be lost to the black
    // of the name. One grey shape per letter shows that it was not.
    EXPECT_EQ(std::ranges::count_if(
                  trace.shapes,
                  [&](const TracedShape& shape) { return channel_distance(shape.colour, grey) < 10; }),
              letters)
        << pitch;
  }
}

TEST(FlatLogo, KeepsAPaleWordBesideARuleInAJpeg) {
  constexpr Rgb grey = {136, 136, 136};
  RgbaImage picture = painted_picture(100, 60, [](Point p) {
    if (holds({{10, 10}, {90, 25}}, p)) return black;
    return is_in_word(p, 35) || holds({{5, 31}, {95, 32}}, p) ? grey : paper_white;
  });
  // The pixels are not compressed here; the flag alone makes the tracer treat them as coming from
  // a lossy file.
  picture.lossy = true;
  const TraceOutput trace = trace_flat_logo(picture, {}, plenty);
  // The rule has the word's grey and may come out as a shape too, so there can be more than eight.
  EXPECT_GE(
      std::ranges::count_if(
          trace.shapes, [&](const TracedShape& shape) { return channel_distance(shape.colour, grey) < 10; }),
      letters);
}

TEST(FlatLogo, KeepsAPaleWordFromSideToSide) {
  constexpr Rgb grey = {136, 136, 136};
  const RgbaImage picture = painted_picture(80, 30, [](Point p) {
    if (holds({{10, 0}, {70, 10}}, p)) return black;
    // Moved 9 to the left, the letters run from 1 to 77.4 in a picture 80 wide. Reaching so near
    // both sides must not make them a line across the page.
    return is_in_word(p + Point{9, 0}, 16) ? grey : paper_white;
  });
  EXPECT_EQ(std::ranges::count_if(
                trace_flat_logo(picture, {}, plenty).shapes,
                [&](const TracedShape& shape) { return channel_distance(shape.colour, grey) < 10; }),
            letters);
}

TEST(FlatLogo, TakesNoLineOfRuledPaperForAWord) {
  constexpr Rgb pale = {200, 210, 220};
  RgbaImage page = painted_picture(200, 60, [](Point p) {
    if (holds({{70, 10}, {130, 30}}, p)) return black;
    // The line sinks from 45 to 50 across the page and is broken into 50 bits of 2.5 pixels, much
    // like a row of small letters.
    const double line = 45 + p.x / 40;
    return std::abs(p.y - line) < 1 && std::fmod(p.x, 4) < 2.5 ? pale : paper_white;
  });
  page.lossy = true;
  for (const TracedShape& shape : trace_flat_logo(page, {}, plenty).shapes)
    EXPECT_GT(channel_distance(shape.colour, pale), 10);
}

TEST(FlatLogo, KeepsAThinOutlineAboveAGreyWord) {
  constexpr Rgb grey = {120, 120, 120}, brown = {130, 65, 0};
  auto paint_at = [&](Point p) {
    if (holds({{10, 5}, {90, 15}}, p)) return black;
    const double away = distance(p, {50, 40});
    // The black rim is 0.8 pixels wide, thinner than a pixel, and must not be given the grey of
    // the word below.
    if (away < 18) return away < 17.2 ? brown : black;
    return is_in_word(p, 65) ? grey : paper_white;
  };
  const TraceOutput trace = trace_flat_logo(painted_picture(100, 90, paint_at), {}, plenty);
  EXPECT_EQ(std::ranges::count(trace.shapes, black, &TracedShape::colour), 2);  // the name and the outline
}

TEST(FlatLogo, DropsSpecksBesideLettersWhereThousandsAreTexture) {
  const int side = 400;
  auto paint_at = [](Point p) {
    const Point in_tile = {std::fmod(p.x, 50), std::fmod(p.y, 50)};
    // In each tile of 50 × 50 stands a square of 13 × 13, which is above the speck limit of 100,
    // with a white margin on two sides.
    if (std::max(in_tile.x, in_tile.y) < 14) return std::min(in_tile.x, in_tile.y) > 1 ? black : paper_white;
    // Dashes of 6 × 3 fill the rest. They stand as near to the squares as parts of letters would,
    // but there are about two thousand of them.
    return std::fmod(p.x, 10) < 6 && std::fmod(p.y, 7) < 3 ? black : paper_white;
  };
  TraceOptions options;
  options.speck_area = 1000;  // 10 × 10 pixels
  const TraceOutput trace = trace_flat_logo(painted_picture(side, side, paint_at), options, plenty);
  // The sheet and one square from each of the 8 × 8 tiles remain.
  EXPECT_EQ(trace.shapes.size(), 1U + 8 * 8);
}

TEST(FlatLogo, RefusesGlitter) {
  std::mt19937 random(1);
  std::array<Rgb, 50 * 20> flakes;
  // Colours are drawn beforehand, so all points of a flake get the same one, in whatever order
  // they are painted.
  for (Rgb& flake : flakes) flake = std::array{black, red, blue, yellow}[random() % 4];
  auto paint_at = [&](Point p) {
    const auto x = static_cast<std::size_t>(p.x / 4), y = static_cast<std::size_t>(p.y / 4);
    // Flakes are 4 × 4 pixels, 16 against a speck limit of 100. They fill the upper 80 rows, which
    // is also as far as the table reaches.
    return y < 20 ? flakes[y * 50 + x] : paper_white;
  };
  TraceOptions options;
  options.speck_area = 1000;
  EXPECT_EQ(refusal_of(painted_picture(200, 100, paint_at), options, plenty), TraceError::Kind::NotFlatLogo);
}

TEST(FlatLogo, TakesItsColoursFromTheOptions) {
  const RgbaImage ring = ring_picture(black, paper_white);
  TraceOptions options;
  // Blanks and a second # are accepted. The second colour is too close to the first to be kept,
  // and the third counts as white, which is the sheet already.
  options.logo_colours = {" ##050505\t", "#100505", "#f5f5f5"};
  EXPECT_EQ(trace_flat_logo(ring, options, plenty).palette, (Palette{paper_white, {5, 5, 5}}));

  options.use_background = true;
  const TraceOutput alone = trace_flat_logo(ring, options, plenty);
  ASSERT_EQ(alone.shapes.size(), 1U);
  // With no sheet drawn below, the inside cannot be covered by a white circle, so the ring becomes
  // one shape with a real hole.
  EXPECT_EQ(alone.shapes[0].outline.subpaths.size(), 2U);

  options.logo_colours = {"#ffffff"};
  // White is the background here, so no colour is left to draw.
  EXPECT_TRUE(trace_flat_logo(ring, options, plenty).shapes.empty());

  options.use_background = options.white_background = false;
  options.logo_colours = {"#000000", "#ffff00"};
  // White is now neither background nor among the colours, so the paper goes to yellow, the nearer
  // of the two.
  EXPECT_EQ(trace_flat_logo(ring, options, plenty).palette, (Palette{{255, 255, 0}, black}));

  options.logo_colours = {"#000000", "#0f7"};
  EXPECT_EQ(refusal_of(ring, options, plenty), TraceError::Kind::BadColour);
}

TEST(FlatLogo, RefusesAGradient) {
  auto paint_at = [](Point p) {
    return Rgb{static_cast<std::uint8_t>(2 * p.x), static_cast<std::uint8_t>(2 * p.y), 0};
  };
  EXPECT_EQ(refusal_of(painted_picture(120, 120, paint_at, 1), {}, plenty), TraceError::Kind::NotFlatLogo);
}

TEST(FlatLogo, GivesNothingForNoPicture) {
  RgbaImage cut_short = ring_picture(black, paper_white);
  // One value is missing, so the pixels no longer fill the stated width and height. Such a picture
  // gives an empty trace, not an exception.
  cut_short.pixels.pop_back();
  for (const RgbaImage& picture : {RgbaImage(), cut_short, RgbaImage::blank(5, 5)}) {
    EXPECT_TRUE(trace_flat_logo(picture, {}, plenty).shapes.empty());
  }
}

TEST(FlatLogo, IsTheSameAndFitsExactlyItsLimitWithAnyNumberOfThreads) {
  auto paint_at = [](Point p) {
    return std::sin(p.x / 7) + std::sin(p.y / 5) > 0.7 ? red : p.x > p.y ? blue : Paint();
  };
  const RgbaImage picture = painted_picture(120, 90, paint_at, 4);
  const TraceOutput first = trace_flat_logo(picture, {}, plenty);
  std::size_t nodes = 0;
  for (const TracedShape& shape : first.shapes) nodes += shape.outline.node_count();
  for (std::size_t threads : {1, 8}) {
    const ThreadLimit limit(threads);
    // The limit is inclusive: exactly as many nodes as the first run needed will pass, and one
    // fewer is refused, whatever the number of threads.
    EXPECT_TRUE(std::ranges::equal(trace_flat_logo(picture, {}, nodes).shapes, first.shapes, {},
                                   &TracedShape::outline, &TracedShape::outline));
    EXPECT_EQ(refusal_of(picture, {}, nodes - 1), TraceError::Kind::TooManyAnchors);
  }
}

}  // namespace
}  // namespace purnel
