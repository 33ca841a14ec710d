/*
 * Checks how thin strokes of a filled shape are split off as lines along their middle while the
 * rest stays an area, and which shapes are not split.
 */
#include "design/objects/strokes_apart.h"

#include <gtest/gtest.h>

#include "design/drawing.h"
#include "geom/box.h"

namespace purnel {
namespace {

/// A square of 10 mm with a spoke of 0.2 × 30 mm.
Ring hub_and_spoke() {
  return {{0, 0}, {100, 0}, {100, 50}, {400, 50}, {400, 52}, {100, 52}, {100, 100}, {0, 100}};
}

DesignObject fill(Shape rings) {
  DesignObject object = area(StitchKind::Fill, std::move(rings));
  // Says that nobody asked for a fill. Without it the same shape isn't split, as the last test
  // shows.
  object.unasked_kind = StitchKind::Fill;
  return object;
}

TEST(StrokesApart, ASpokeIsALineAndItsHubAnArea) {
  const DesignObject wheel = fill({hub_and_spoke()});
  const std::optional<ObjectOutline> sewn = strokes_apart(wheel, wheel.outline);
  ASSERT_TRUE(sewn);
  EXPECT_NEAR(box_around(sewn->rings).max.x, 101, 1);
  ASSERT_EQ(sewn->lines.size(), 1U);
  const Box spoke = box_around(sewn->lines[0].points);
  // The spoke lies between y = 50 and 52, so its line runs at 51, from the hub at 100 to the tip
  // at 400.
  EXPECT_NEAR(spoke.min.x, 100, 2);
  EXPECT_NEAR(spoke.max.x, 400, 2);
  EXPECT_NEAR(spoke.min.y, 51, 1);
  EXPECT_NEAR(spoke.max.y, 51, 1);
}

TEST(StrokesApart, OfWhatLiesUnderOthersOnlyTheRestIsSewn) {
  const DesignObject wheel = fill({hub_and_spoke()});
  ObjectOutline left;
  // The hub is what is left, the spoke being hidden. There is still a result, but without lines.
  left.rings = {rectangle(0, 0, 100, 100)};
  const std::optional<ObjectOutline> sewn = strokes_apart(wheel, left);
  ASSERT_TRUE(sewn);
  EXPECT_TRUE(sewn->lines.empty());
}

TEST(StrokesApart, FewObjectsHaveAny) {
  const DesignObject asked = area(StitchKind::Fill, {hub_and_spoke()});
  EXPECT_FALSE(strokes_apart(asked, asked.outline));
  // It tapers off, as a brush stroke does.
  const DesignObject wedge = fill({{{0, 0}, {400, 20}, {0, 40}}});
  EXPECT_FALSE(strokes_apart(wedge, wedge.outline));
  // The spoke is 1 mm wide here, five times as much as the wheel's.
  const DesignObject thick = fill({{{0, 0}, {100, 0}, {100, 50}, {400, 50}, {400, 60}, {100, 60}, {0, 100}}});
  EXPECT_FALSE(strokes_apart(thick, thick.outline));
}

}  // namespace
}  // namespace purnel
