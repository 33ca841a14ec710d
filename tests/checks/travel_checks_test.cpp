#include <gtest/gtest.h>

#include "base/budget.h"
#include "checks/check_design.h"
#include "design/drawing.h"

namespace purnel {
namespace {

constexpr Rgb white{255, 255, 255};

Polyline serpentine(int rows) {
  Polyline points;
  for (int row = 0; row < rows; ++row) {
    for (int end : {row % 2, 1 - row % 2}) points.push_back({100.0 * end, 4.0 * row});
  }
  return points;
}

/// Rows in `ground`, then red thread from (50, -2) to (50, 58), then `later`.
struct Scene {
  int rows = 15;
  Rgb ground = red;
  TravelKind kind = TravelKind::Direct;
  Polyline later = {};
  bool over_sewn = false;

  std::vector<Finding> findings() const {
    StitchedDesign design;
    design.blocks = {{.runs = {{serpentine(rows)}}, .color = ground},
                     {.runs = {{{{50, -2}, {50, 58}}}, {later}}, .color = red}};
    design.connections = {
        {.object = 0, .block = 1, .run = 0, .point_before = 0, .point_after = 1, .kind = kind}};
    PlanSettings plan;
    plan.over_sewn = over_sewn;
    std::vector<Finding> found =
        check_design({area(StitchKind::Fill, {rectangle(0, 0, 100, 56)})}, design, plan, std::nullopt, white);
    std::erase_if(found,
                  [](const Finding& finding) { return finding.message.find("shows") == std::string::npos; });
    return found;
  }
};

TEST(ExposedTravel, ThreadAcrossSewnRowsGetsOneNote) {
  std::vector<Finding> found = Scene{}.findings();
  ASSERT_EQ(found.size(), 1U);
  EXPECT_EQ(found[0].message,
            "Thread shows on top: it crosses 15 sewn stitches between parts of this object. Try another a=.");
  EXPECT_NEAR(distance(found[0].at.value(), {50, 28}), 0, 1e-9);
}

TEST(ExposedTravel, NoNoteWhenItIsCoveredOrMeantToShow) {
  for (const Scene& scene : {Scene{.later = serpentine(15)}, Scene{.rows = 7}, Scene{.over_sewn = true},
                             Scene{.kind = TravelKind::Straight}, Scene{.kind = TravelKind::Routed}}) {
    EXPECT_TRUE(scene.findings().empty());
  }
}

TEST(ExposedTravel, OnlyRowsThatStayOpenCount) {
  std::vector<Finding> found = Scene{.later = serpentine(5)}.findings();
  ASSERT_EQ(found.size(), 1U);
  EXPECT_NE(found[0].message.find("crosses 10 "), std::string::npos);
}

TEST(DrawnRoutes, ShowAsMuchAsTheirColourDiffersFromTheGround) {
  auto route = [](Scene scene) {
    scene.kind = TravelKind::Via;
    return scene.findings();
  };
  EXPECT_TRUE(route({}).empty());
  EXPECT_TRUE(route({.ground = white, .later = serpentine(15)}).empty());

  std::vector<Finding> found = route({.ground = {0, 255, 0}});
  ASSERT_EQ(found.size(), 1U);
  EXPECT_EQ(
      found[0].message,
      "Drawn thread route shows: 6 of its 6 mm stands out. Lead via= over a like color, or take it away.");
  EXPECT_NEAR(distance(found[0].at.value(), {50, 55.5}), 0, 1e-9);

  found = route({.rows = 5});
  ASSERT_EQ(found.size(), 1U);
  EXPECT_NE(found[0].message.find("3 of its 6 mm stands out, 4 mm of it on bare cloth."), std::string::npos);
}

TEST(TravelChecks, PayForTheStitchesThatTheyLookAt) {
  Polyline pile;  // beside the travel
  for (int i = 0; i < 1000; ++i) pile.push_back({54, i % 2 * 56.0});
  for (TravelKind kind : {TravelKind::Direct, TravelKind::Via}) {
    Budget budget(3000, "too much");
    EXPECT_EQ((Scene{.ground = white, .kind = kind}.findings().size()), 1U);
    EXPECT_TRUE((Scene{.ground = white, .kind = kind, .later = pile}.findings().empty()));  // stopped early
  }
}

}  // namespace
}  // namespace purnel
