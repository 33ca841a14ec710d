#include "delivery/usb.h"

#include <gtest/gtest.h>

namespace purnel {
namespace {

TEST(DriveFileName, IsPlainAndShort) {
  for (auto [name, expected] : {
           std::pair{"My Logo (final).svg", "My-Logo-final-svg"},
           {" -Crème -- brûlée_2 ", "Cr-me-br-l-e_2"},
           {"../..", "design"},
           {"abcdefghijklmnopqrstuvw xyz", "abcdefghijklmnopqrstuvw-"},
           {"(NUL)", "NUL_"},
       }) {
    EXPECT_EQ(drive_file_name(name), expected);
  }
}

}  // namespace
}  // namespace purnel
