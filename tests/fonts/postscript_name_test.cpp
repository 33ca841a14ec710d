#include "fonts/postscript_name.h"

#include <gtest/gtest.h>

namespace purnel {
namespace {

using enum FontSlant;

TEST(PostScriptName, TellsTheFamilyAndWhichOfItsFaces) {
  const std::tuple<const char*, const char*, FaceStyle> cases[] = {
      {"TimesNewRomanPS-BoldItalicMT", "TimesNewRoman", {700, 100, Italic}},
      {"ArialMT", "Arial", {}},
      {"MyriadPro-SemiboldIt", "MyriadPro", {600, 100, Italic}},
      {"Helvetica-Condensed-Light", "Helvetica", {300, 75}},
      {"Myriad-Roman", "Myriad", {}},
      {"Two Words-Bold", "Two Words-Bold", {}}};
  for (const auto& [name, family, style] : cases) {
    NamedFace face = read_postscript_name(name, {});
    EXPECT_EQ(face.family, family);
    EXPECT_EQ(face.style, style) << name;
  }
  EXPECT_EQ(read_postscript_name("ArialMT", {700}).style.weight, 700);
}

}  // namespace
}  // namespace purnel
