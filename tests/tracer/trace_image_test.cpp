/*
 * Runs whole traces from picture to shapes, in the different modes and with their options. Helpers
 * paint a figure, trace it and return either its nodes or the text of the error, so most cases are
 * short comparisons. The later cases cover cancellation and a PictureTracer that serves several
 * traces, which must give the same as fresh ones. The last one checks how percentages become the
 * numbers used for fitting.
 */
#include "tracer/trace_image.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <random>

#include "base/parallel.h"
#include "tracer/label_sketch.h"
#include "tracer/tuning.h"

namespace purnel {
namespace {

using namespace inks;

constexpr std::size_t plenty = 1'000'000;

/// The nodes of the black shape on 60 × 50 white, traced in two colours.
std::vector<GeomNode> nodes_of_black(const std::function<bool(Point)>& is_black, int samples) {
  const RgbaImage picture = painted_picture(
      60, 50, [&](Point place) { return is_black(place) ? black : white; }, samples);
  const TraceOutput output = trace_image(picture, {.colour_count = 2}, plenty);
  // The sheet comes first in the palette and in the shapes, so the figure is at index 1 below.
  EXPECT_EQ(output.palette, (std::vector{white, black}));
  EXPECT_EQ(output.shapes.size(), 2);
  return output.shapes.at(1).outline.subpaths.at(0).all_nodes();
}

TEST(TraceImage, FindsARectanglesCornersBetweenThePixels) {
  const auto nodes =
      nodes_of_black([](Point p) { return p.x > 10.25 && p.x < 42.5 && p.y > 12.75 && p.y < 33.5; }, 4);
  ASSERT_EQ(nodes.size(), 4);
  for (const GeomNode& node : nodes) {
    EXPECT_EQ(node.kind, NodeKind::Corner);
    // The value 20 lies between the near and the far edge on both axes, so it tells which edge a
    // node belongs to.
    EXPECT_NEAR(node.point.x, node.point.x < 20 ? 10.2509765625 : 42.498046875, 1e-9);
    EXPECT_NEAR(node.point.y, node.point.y < 20 ? 12.7490234375 : 33.498046875, 1e-9);
  }
}

TEST(TraceImage, MakesACircleOfAHardEdgedDisc) {
  const auto nodes = nodes_of_black([](Point place) { return distance(place, {30, 29}) < 15; }, 1);
  ASSERT_EQ(nodes.size(), 4);
  for (const GeomNode& node : nodes) {
    EXPECT_EQ(node.kind, NodeKind::Smooth);
    EXPECT_NEAR(distance(node.point, {30, 29}), 14.910, 0.0005);
  }
}

TEST(TraceImage, GivesNothingForNoPixels) {
  RgbaImage short_of_a_byte = ring_picture(black, white);
  // The buffer no longer matches the width and height. Such a picture counts as empty and does not
  // throw.
  short_of_a_byte.pixels.pop_back();
  for (const RgbaImage& picture : {RgbaImage::blank(0, 5), RgbaImage::blank(40, 40), short_of_a_byte}) {
    for (TraceMode mode : {TraceMode::BlackAndWhite, TraceMode::Grayscale, TraceMode::Color}) {
      EXPECT_TRUE(trace_image(picture, {.gradients = true, .mode = mode}, plenty).shapes.empty());
    }
  }
}

TEST(TraceImage, TracesInEveryModeAndNestsWhenAsked) {
  const RgbaImage ring = ring_picture(blue, white);
  const std::pair<TraceMode, Rgb> cases[] = {
      {TraceMode::BlackAndWhite, black}, {TraceMode::Grayscale, grey_of(blue)}, {TraceMode::Color, blue}};
  for (const auto& [mode, ink] : cases) {
    const TraceOutput output =
        trace_image(ring, {.colour_count = 2, .find_containers = true, .mode = mode}, plenty);
    ASSERT_EQ(output.palette.size(), 2);
    // One level of difference is allowed for rounding when the mode converts the colours.
    EXPECT_LE(channel_distance(output.palette[1], ink), 1);
    // The sheet, the counter, the ring.
    EXPECT_EQ(output.containers, (std::vector<std::optional<std::size_t>>{{}, 2, {}}));
  }
  EXPECT_FALSE(trace_image(ring, {.mode = TraceMode::FlatLogo}, plenty).shapes.empty());
}

TEST(TraceImage, MakesOneShapeOfARampWhenAsked) {
  const RgbaImage picture = painted_picture(120, 100, [](Point place) {
    // Red rises and blue falls by two levels per pixel. At x = 30 this gives (60, 40, 180), and at
    // the middle, x = 60, the mean colour (120, 40, 120); both are expected below.
    return distance(place, {60, 50}) < 45 ? rounded_rgb({2 * place.x, 40, 240 - 2 * place.x}) : white;
  });
  EXPECT_GT(trace_image(picture, {.speck_area = 10}, plenty).shapes.size(), 5);
  const TraceOutput output = trace_image(picture, {.speck_area = 10, .gradients = true}, plenty);
  // One shape is the disc, the other the sheet. The disc comes first here: it covers about 6362 of
  // the 12000 pixels.
  ASSERT_EQ(output.shapes.size(), 2);
  EXPECT_LT(channel_distance(gradient_colour_at(output.shapes[0].gradient.value(), {30, 50}), {60, 40, 180}),
            1.5);
  EXPECT_LE(channel_distance(output.shapes[0].colour, {120, 40, 120}), 1);
  EXPECT_FALSE(output.shapes[1].gradient);
}

std::string failure_of(const TraceOptions& options, std::size_t max_anchors = plenty,
                       const TraceProgress& progress = always_go_on) {
  try {
    trace_image(ring_picture(black, white), options, max_anchors, progress);
  } catch (const TraceError& error) {
    return error.message();
  }
  return "";
}

TEST(TraceImage, SaysWhyItFails) {
  // The text is quoted back as it was given, with its leading space.
  EXPECT_EQ(failure_of({.fixed_colours = {" #0f7"}, .mode = TraceMode::FlatLogo}),
            "\" #0f7\" is not a colour: write it as #rrggbb");
  // An unreadable background colour does no harm until use_background asks for it.
  EXPECT_EQ(failure_of({.background_colour = "sky"}), "");
  EXPECT_NE(failure_of({.background_colour = "sky", .use_background = true}), "");
  EXPECT_TRUE(failure_of({}, 7).starts_with("this trace would make more than 7 anchor points"));
  // The share is cut off and not rounded: 0.927 is shown as 92%, so the message does not overstate
  // it.
  EXPECT_NE(TraceError::not_flat_logo(0.927).message().find("(92% of"), std::string::npos);
}

TEST(TraceImage, StopsAtWhicheverReportIsRefused) {
  // Four checkpoints, the start of the layers, and two layers.
  for (int refused = 0; refused < 8; ++refused) {
    // The counter is atomic because reports may come from more than one thread. Seven reports have
    // the numbers 0 to 6, so refusing number 7 changes nothing and the trace succeeds.
    std::atomic<int> reports = 0;
    EXPECT_EQ(failure_of({.colour_count = 2}, plenty,
                         [&](std::size_t, std::size_t) { return reports++ != refused; }),
              refused < 7 ? "the trace was cancelled" : "");
  }
}

TEST(PictureTracer, GivesWhatSingleTracesOnOneThreadGive) {
  // The seed is fixed and the generator's sequence is set by the standard, so the grain is the
  // same in every run.
  std::mt19937 random(5);
  const RgbaImage photo = pixel_picture(520, 260, [&](int x, int y) {
    const double grain = static_cast<double>(random() % 3) + 4 * ((x / 8 + y / 8) % 2);
    return rounded_rgb(
        {120 + 100 * std::sin(x / 40.0) + grain, 120 + 100 * std::cos(y / 30.0) + grain, x / 3 + grain});
  });
  // A single tracer serves the four attempts, so whatever it keeps from one must not change the
  // next.
  PictureTracer tracer(photo);
  const TraceOptions attempts[] = {{.speck_area = 30, .palette_method = PaletteMethod::Automatic},
                                   {.colour_count = 9, .speck_area = 30},
                                   {.colour_count = 17, .speck_area = 30},
                                   {.mode = TraceMode::BlackAndWhite}};
  for (const TraceOptions& options : attempts) {
    const TraceOutput shared = tracer.trace(options, plenty);
    // The limit is set only after the shared trace, which therefore runs with the usual number of
    // threads. It ends with each turn of the loop.
    const ThreadLimit one_thread(1);
    const TraceOutput single = trace_image(photo, options, plenty);
    EXPECT_EQ(shared.palette, single.palette);
    EXPECT_TRUE(
        std::ranges::equal(shared.shapes, single.shapes, {}, &TracedShape::outline, &TracedShape::outline));
  }
}

TEST(TraceTuning, ClampsPercentagesAndReplacesWhatIsNotFinite) {
  struct Case {
    double percent, fit_tolerance, break_angle;
  };
  // Percentages are clamped to 0 to 100, so −20 and 150 give the end values. The angle is 90 −
  // 0.55 · percent: 60 gives 57. The tolerance is 0.08 + 0.7 · (1 − percent/100)^1.5. Infinity is
  // replaced separately for the two settings: the tolerance is that of 50%, the angle that of 75%.
  const Case cases[] = {{-20, 0.78, 90},
                        {60, 0.25708754896942926, 57},
                        {150, 0.08, 35},
                        {std::numeric_limits<double>::infinity(), 0.32748737341529166, 48.75}};
  for (const auto& [percent, fit_tolerance, break_angle] : cases) {
    const TraceTuning tuning = make_trace_tuning({.path_detail = percent, .fidelity = percent});
    EXPECT_DOUBLE_EQ(tuning.fit_tolerance, fit_tolerance);
    EXPECT_DOUBLE_EQ(tuning.break_angle, break_angle);
  }
}

}  // namespace
}  // namespace purnel
