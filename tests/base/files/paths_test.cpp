/*
 * Checks which format and design name are read from ordinary and odd paths.
 */
#include "base/files/paths.h"

#include <gtest/gtest.h>

namespace purnel {
namespace {

TEST(Paths, TellTheFormatAndTheDesignsName) {
  struct Case {
    const char *path, *format, *name;
  };
  // Only the last dot parts name and format, and a leading dot parts nothing. Invalid UTF-8
  // empties the format.
  for (const Case& c : {Case{"a/Logo.PES", "pes", "Logo"}, Case{"a.b/rose", "", "rose"},
                        Case{".svg", "", ".svg"}, Case{"x/..", "", ""}, Case{"rose.tar.Gz", "gz", "rose.tar"},
                        Case{"rose.", "", "rose"}, Case{"ro\xFFse.s\xFFg", "", "ro\uFFFDse"}}) {
    EXPECT_EQ(format_of(c.path), c.format) << c.path;
    EXPECT_EQ(design_name(c.path), c.name) << c.path;
  }
}

}  // namespace
}  // namespace purnel
