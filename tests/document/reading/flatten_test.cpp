#include "document/reading/flatten.h"

#include <gtest/gtest.h>

namespace purnel {
namespace {

TEST(FlattenPath, GivesACurveAsManyPointsWhereverItStands) {
  // Their bends of 1.2 and 0.4 units allow just one piece.
  using enum PathCommand::Kind;
  const std::vector<PathCommand> curves = {
      {Move, {0, 0}, {}, {}}, {Quadratic, {100, 0}, {50, 6}, {}}, {Cubic, {250, 0}, {150, 4}, {200, 4}}};
  for (int i = 0; i < 100; ++i) {
    const Transform place{0.1 / units_per_pixel, 0, 0, 0.1 / units_per_pixel, i * 0.37, i * 1.13};
    EXPECT_EQ(flatten_path(curves, place).at(0).points.size(), 3u) << i;
  }
}

}  // namespace
}  // namespace purnel
