/*
 * Checks that hoop sizes are read with x, X or × between the two sides, that a side of 1000 is
 * taken while 9 and 1001 are refused, and how they are written.
 */
#include "params/machines/hoop.h"

#include <gtest/gtest.h>

namespace purnel {
namespace {

TEST(Hoop, ReadsSizes) {
  EXPECT_EQ(parse_hoop_size("130x180"), (HoopSize{130, 180}));
  EXPECT_EQ(parse_hoop_size(" 130 X 180.5 "), (HoopSize{130, 180.5}));
  EXPECT_EQ(parse_hoop_size("130×1000"), (HoopSize{130, 1000}));
  for (const char* bad : {"9x100", "100x1001", "100", "x100", "100x", "100x100x100", "nanx100", ""}) {
    EXPECT_EQ(parse_hoop_size(bad), std::nullopt) << bad;
  }
  EXPECT_EQ(hoop_size_text({130.5, 180}), "130.5x180");
}

}  // namespace
}  // namespace purnel
