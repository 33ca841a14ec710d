#include "stitch/photo/photo_rows.h"

#include <gtest/gtest.h>

#include <numbers>

#include "base/budget.h"
#include "base/error.h"
#include "stitch/photo/rows/zigzag.h"
#include "support/error_of.h"
#include "support/pictures.h"

namespace purnel {
namespace {

const PreparedPhoto& white() {
  static const auto photo = prepare_photo(even_picture(125, 100, 255));
  return *photo;
}

const PreparedPhoto& black() {
  static const auto photo = prepare_photo(even_picture(125, 100, 0));
  return *photo;
}

bool passes(const Polyline& run, Point place) {
  return std::ranges::any_of(run, [&](Point point) { return distance(point, place) < 1e-6; });
}

TEST(PhotoRows, CoverAsMuchAsThePhotoIsDark) {
  struct Case {
    float darkness;
    PhotoSettings settings;
    double width, pitch;
  };
  const double nan = std::nan("");
  for (const Case& c : {Case{0.9F, {}, 1.4, 0.225},
                        {0.5F, {}, 0.8444, 0.225},
                        {0.25F, {}, 0.5, 0.2902},
                        {0.05F, {}, 0.5, 0.7571},
                        {0.005F, {}, 0, 2.5},
                        {1, {.dark_fabric = true}, 0, 2.5},
                        {0.45F, {.gamma = 2}, 1.0875, 0.225},
                        {0.6F, {.contrast = 100}, 1.2611, 0.225},
                        {1, {.contrast = -200}, 0.9833, 0.225},
                        {1, {.spacing = 10, .density = 5}, 3.8, 0.75},
                        {0.5F,
                         {.angle = nan, .spacing = nan, .contrast = nan, .density = nan, .gamma = HUGE_VAL},
                         0.8444,
                         0.225}}) {
    const DarknessMap map{std::vector(4, c.darkness), 2, 2, 10, 10, {}};
    const RowStitch stitch = row_stitch_at(RowContext(map, c.settings), 5, 5);
    EXPECT_NEAR(stitch.width, c.width, 5e-5) << c.darkness;
    EXPECT_NEAR(stitch.pitch, c.pitch, 5e-5) << c.darkness;
  }
}

TEST(PhotoRows, SnakeOverTheWholeRectangleInOneRun) {
  const PhotoRows light = photo_rows(white(), {.width = 100}), dark = photo_rows(black(), {.width = 100});
  EXPECT_EQ(light.row_count, 50);
  EXPECT_EQ(light.height_mm, 80);
  ASSERT_EQ(light.runs.size(), 1);
  ASSERT_EQ(light.runs[0].size(), 2050);
  EXPECT_EQ(Polyline(&light.runs[0][39], &light.runs[0][43]),
            (Polyline{{975, 8}, {1000, 8}, {1000, 24}, {975, 24}}));
  EXPECT_EQ(light.runs[0].back(), (Point{0, 792}));
  ASSERT_EQ(dark.runs[0].size(), 22250);
  EXPECT_EQ(Polyline(&dark.runs[0][0], &dark.runs[0][4]), (Polyline{{0, 8}, {2, 15}, {5, 1}, {7, 15}}));
}

TEST(PhotoRows, SlantedOnesTurnAlongTheBorder) {
  int corners = 0;
  for (double angle : {3.0, 30.0, 45.0, 90.0, 135.0, -100.0}) {
    const Polyline run = lay_photo_rows(white(), 30, 21, {.angle = angle, .spacing = 4}).runs.at(0);
    const Point along{std::cos(angle * std::numbers::pi / 180), std::sin(angle * std::numbers::pi / 180)};
    for (std::size_t i = 1; i < run.size(); ++i) {
      const Point step = run[i] - run[i - 1], middle = run[i] - step / 2;
      const double to_border = std::min({middle.x, middle.y, 30 - middle.x, 21 - middle.y});
      EXPECT_TRUE(std::abs(cross(step, along)) < 1e-6 || std::abs(to_border) < 1e-6) << angle;
      EXPECT_LT(length(step), 2.5 + 0.33) << angle;
    }
    for (Point corner : {Point{0, 0}, {30, 0}, {30, 21}, {0, 21}}) corners += passes(run, corner);
  }
  EXPECT_GT(corners, 0);
}

TEST(PhotoRows, CutOnesAreChainedAndTurnWhereTheyAreCovered) {
  // Rows at y = 2, 6 and 10. The first has a hole to sew over and a crumb, the second forks, the third goes
  // on from the right branch and has an island of its own.
  const std::vector<std::vector<std::pair<double, double>>> stretches = {
      {{0, 10}, {11, 30}, {35, 36.2}}, {{0, 9}, {15, 34}}, {{10.5, 13}, {18, 30}}};
  const LaidRows laid = lay_photo_rows(white(), 40, 12, {.spacing = 4}, [&](Point point) {
    return std::ranges::any_of(stretches.at(static_cast<std::size_t>(point.y / 4)), [&](auto stretch) {
      return point.x > stretch.first && point.x < stretch.second;
    });
  });
  EXPECT_EQ(laid.row_count, 3);
  ASSERT_EQ(laid.runs.size(), 2);
  for (Point turn : {Point{0, 2}, {30, 2}, {30, 4}, {34, 6}, {15, 6}, {18, 8}, {18, 10}, {30, 10}}) {
    EXPECT_TRUE(passes(laid.runs[0], turn)) << turn.x << " " << turn.y;
  }
  EXPECT_NEAR(distance(laid.runs[1].back(), {9, 6}), 0, 1e-6);
}

TEST(PhotoRows, OnDarkFabricLeaveBareWhatIsSeeThrough) {
  RgbaImage half = even_picture(100, 50, 200);
  for (std::size_t y = 0; y < 50; ++y) {
    for (std::size_t x = 0; x < 50; ++x) half.at(x, y)[3] = 0;
  }
  const PhotoRows rows = photo_rows(*prepare_photo(half), {.width = 100, .dark_fabric = true});
  for (const Polyline& run : rows.runs) {
    for (Point point : run) EXPECT_GE(point.x, 490);
  }
}

TEST(PhotoRows, SayWhyThereAreNone) {
  auto whole = [](const PhotoSettings& settings) { return error_of([&] { photo_rows(black(), settings); }); };
  EXPECT_EQ(whole({.width = 4.9}), "a photo is sewn 5 to 1000 mm wide");
  EXPECT_EQ(whole({.width = std::nan("")}), "a photo is sewn 5 to 1000 mm wide");
  EXPECT_EQ(whole({.width = 6}), "a photo is sewn 5 to 1000 mm across");
  EXPECT_EQ(whole({.width = 1000}),
            "that's over 400000 stitches: sew it smaller, or with its rows further apart");
  EXPECT_EQ(whole({.remove_background = true}),
            "with its background gone there's nothing of the photo left to sew");

  auto framed = [](const Shape& rings) {
    return error_of([&] { photo_object_rows(black(), rings, FillRule::EvenOdd, {}); });
  };
  EXPECT_EQ(framed({}), "it has no frame");
  EXPECT_EQ(framed({{{0, 0}, {500, 0}, {1000, 40}, {500, 40}}}), "a photo is sewn 5 to 1000 mm across");
  EXPECT_EQ(framed({{{0, 0}, {5, 0}, {0, 500}}}), "there's too little inside its frame to sew");
  EXPECT_TRUE(framed({{{0, 0}, {9000, 0}, {0, 7000}}}).starts_with("that's over"));
  Ring comb;
  for (int i = 0; i < 4000; ++i) comb.push_back({2.0 * i, i % 2 * 7000.0});
  EXPECT_EQ(framed({comb}), "its outline is too intricate for a photo of this size");
}

TEST(PhotoRows, PayForWorkThatGivesFewStitches) {
  Ring comb;
  for (int i = 0; i < 4000; ++i) comb.push_back({0.1 * i, i % 2 * 300.0});
  const Ring sliver = {{0, 0}, {5, 0}, {0, 5000}}, small = {{0, 0}, {60, 0}, {60, 60}, {0, 60}};
  const auto many_pixels = prepare_photo(even_picture(1000, 1000, 0));
  for (auto [photo, frame] : {std::pair{&black(), comb}, {&black(), sliver}, {many_pixels.get(), small}}) {
    Budget budget(200'000, "too much");
    EXPECT_THROW(photo_object_rows(*photo, {&frame, 1}, FillRule::EvenOdd, {}), OverBudget) << frame.size();
  }
}

TEST(PhotoRows, FollowATurnedFrameAndAreCutToAnyOtherOutline) {
  const Shape turned{{{100, 100}, {100, 420}, {-60, 420}, {-60, 100}}};
  const std::vector<Polyline> runs = photo_object_rows(white(), turned, FillRule::NonZero, {});
  ASSERT_EQ(runs.size(), 1);
  EXPECT_EQ(Polyline(&runs[0][0], &runs[0][2]), (Polyline{{92, 100}, {92, 125}}));

  // Covering a diamond of 40 mm makes the photo 50 mm wide, so its black left fifth reaches 5 mm into it.
  const Shape diamond{{{0, -200}, {200, 0}, {0, 200}, {-200, 0}}, {{0, -9}, {1, -9}, {0, -8}}};
  const auto photo = prepare_photo(grey_picture(125, 100, [](int x, int) { return x < 25 ? 0 : 255; }));
  double last_zigzag = -200;
  for (const Polyline& run : photo_object_rows(*photo, diamond, FillRule::EvenOdd, {})) {
    for (Point point : run) {
      EXPECT_LE(std::abs(point.x) + std::abs(point.y), 208);
      if (std::fmod(std::abs(point.y), 16) != 0) last_zigzag = std::max(last_zigzag, point.x);
    }
  }
  EXPECT_NEAR(last_zigzag, -150, 10);
}

}  // namespace
}  // namespace purnel
