/*
 * Checks applying, inverting and chaining transforms.
 */
#include "geom/transform.h"

#include <gtest/gtest.h>

namespace purnel {
namespace {

TEST(Transform, TheInverseUndoesItAndFlatOnesHaveNone) {
  Transform turn_and_shift{0, 2, -2, 0, 5, 7};
  Transform back = turn_and_shift.inverse().value();
  // x = -2 · 3 + 5 = -1 and y = 2 · 1 + 7 = 9.
  EXPECT_EQ(turn_and_shift({1, 3}), (Point{-1, 9}));
  EXPECT_EQ(back({-1, 9}), (Point{1, 3}));
  EXPECT_EQ(back * turn_and_shift, Transform{});
  // The determinants 5e-13 and 2e-12 lie on either side of the limit.
  EXPECT_FALSE((Transform{5e-13, 0, 0, 1, 0, 0}).inverse());
  EXPECT_TRUE((Transform{2e-12, 0, 0, 1, 0, 0}).inverse());
}

}  // namespace
}  // namespace purnel
