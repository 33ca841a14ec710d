#include "geom/curves/measured_path.h"

#include <gtest/gtest.h>

namespace purnel {
namespace {

std::optional<MeasuredPath> measured(std::string_view data) {
  return MeasuredPath::create(parse_svg_path_data(data).at(0));
}

TEST(MeasuredPath, SkipsWhatHasNoLength) {
  EXPECT_FALSE(measured("M1e9 .3 L1e9 .3 L1e9 .3"));
  MeasuredPath path = measured("M0 0H10H10V10H0Z").value();
  EXPECT_EQ(path.segments().size(), 4u);
  EXPECT_DOUBLE_EQ(path.total(), 40);
  EXPECT_EQ(path.locate(-1), (std::pair<std::size_t, double>(0, 0)));
  EXPECT_EQ(path.locate(0.25), (std::pair<std::size_t, double>(0, 1)));
  EXPECT_EQ(path.locate(2), (std::pair<std::size_t, double>(3, 1)));
}

TEST(MeasuredPath, CutsOutAStretch) {
  MeasuredPath path = measured("M0 0H10V10H0Z").value();
  std::vector<CubicSegment> pieces;
  path.extract(0.5, 0.5, pieces);
  EXPECT_TRUE(pieces.empty());
  path.extract(0.05, 0.7, pieces);
  ASSERT_EQ(pieces.size(), 3u);
  EXPECT_LT(distance(pieces[0].start, {2, 0}), 0.01);
  EXPECT_EQ(pieces[1], path.segments()[1]);
  EXPECT_LT(distance(pieces[2].end, {2, 10}), 0.01);
}

}  // namespace
}  // namespace purnel
