/*
 * Checks how drive_file_name makes a short plain ASCII name for a USB drive out of a design's
 * name.
 */
#include "delivery/usb.h"

#include <gtest/gtest.h>

namespace purnel {
namespace {

TEST(DriveFileName, IsPlainAndShort) {
  // What isn't a letter, digit or underscore becomes a single hyphen, 24 characters are the limit,
  // a name with nothing left becomes "design", and NUL, reserved on Windows, gets an underscore.
  for (auto [name, expected] : {
           std::pair{"My Logo (final).svg", "My-Logo-final-svg"},
           {" -Crème -- brûlée_2 ", "Creme-brulee_2"},
           {"Größe 2", "Grosse-2"},
           {"Цветок", "Cvetok"},
           {"花", "hua"},
           {"Ελλάδα", "Ellada"},
           {"../..", "design"},
           {"abcdefghijklmnopqrstuvw xyz", "abcdefghijklmnopqrstuvw-"},
           {"(NUL)", "NUL_"},
       }) {
    EXPECT_EQ(drive_file_name(name), expected);
  }
}

}  // namespace
}  // namespace purnel
