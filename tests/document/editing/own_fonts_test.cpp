#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <optional>

#include "document/attributes/edited_path.h"
#include "document/editing/lettering_to_outlines.h"
#include "document/editing/transform_objects.h"
#include "document/lettering/read_lettering.h"
#include "document/writing/write_back.h"
#include "geom/box.h"
#include "support/bx_file.h"
#include "support/error_of.h"
#include "support/letterings.h"
#include "support/temporary_folder.h"
#include "support/tiny_font.h"

namespace purnel {
namespace {

/// A process reads its fonts folder once, so this one is there before the first test.
class OwnFontsFolder : public ::testing::Environment {
 public:
  void SetUp() override {
    const std::filesystem::path& folder = folder_.emplace().path();
    TinyFont single_line{"One Line", {{0, 0}, {0, 700}, {300, 700}, {0, 700}}};
    std::ofstream(folder / "line.ttf", std::ios::binary) << as_text(single_line.bytes());
    std::ofstream(folder / "block.bx", std::ios::binary) << as_text(bx_file("Block"));
    ::setenv("PURNEL_FONT_DIR", folder.c_str(), 1);
  }
  void TearDown() override { folder_.reset(); }

 private:
  std::optional<TemporaryFolder> folder_;
};

[[maybe_unused]] const auto* const fonts_folder = ::testing::AddGlobalTestEnvironment(new OwnFontsFolder);

Document lettered(const std::string& font, const std::string& text) {
  return design_of("<text id='" + lettering_id("name", "size=10;font=" + font, text) + "'>H</text>");
}

Box box_of_stitches(const DesignObject& object) {
  return box_around(edited_rings_shifted(*object.edited, object.origin));
}

TEST(OwnFonts, StitchesOfABxFontGrowOnceAndOutliveTheirText) {
  Document document = lettered("Block", "HH");
  ASSERT_TRUE(document.objects.at(0).edited);
  const Box before = box_of_stitches(document.objects[0]);
  transform_objects(document, {0}, {2, 0, 0, 2, 0, 0});
  EXPECT_NEAR(object_lettering(document, 0).value().size, 20, 1e-3);

  lettering_to_outlines(document, 0);
  sync_source(document);
  ASSERT_EQ(document.objects.size(), 1u);
  ASSERT_TRUE(document.objects[0].edited);
  const Box after = box_of_stitches(document.objects[0]);
  EXPECT_LT(distance(after.min, 2 * before.min), 0.5);
  EXPECT_LT(distance(after.max, 2 * before.max), 0.5);
}

TEST(OwnFonts, BxLettersCountForTheSizeOfADrawing) {
  Document document = lettered("Block", "HH");
  Box drawn = document.tree->bounding_box().value(), sewn = page_box(document, 0);
  constexpr double mm_per_pixel = 25.4 / 96;
  EXPECT_LT(distance(drawn.min * mm_per_pixel, sewn.min), 0.5);
  EXPECT_LT(distance(drawn.max * mm_per_pixel, sewn.max), 0.5);
}

TEST(OwnFonts, SingleLinesHaveNoOutlines) {
  Document document = lettered("One Line", "II");
  const std::string source = document.source;
  EXPECT_EQ(error_of([&] { lettering_to_outlines(document, 0); }),
            "the lettering has no outlines: its font draws letters as single lines");
  EXPECT_EQ(document.source, source);
}

}  // namespace
}  // namespace purnel
