#include <gtest/gtest.h>
#include <sys/stat.h>

#include "base/files/files.h"
#include "fonts/faces/file_faces.h"
#include "fonts/font.h"
#include "fonts/font_class.h"
#include "fonts/font_folder.h"
#include "fonts/outline_collector.h"
#include "support/temporary_folder.h"
#include "support/tiny_font.h"

namespace purnel {
namespace {

namespace fs = std::filesystem;

class FontFiles : public ::testing::Test {
 protected:
  /// A file is read once in a run, so each gets a name of its own.
  std::vector<FontFace> faces_of(ByteView bytes) {
    static int count = 0;
    fs::path file = folder / std::to_string(++count);
    write_file(file, bytes);
    return faces_in_file(file.string());
  }

  const TemporaryFolder temporary;
  const fs::path& folder = temporary.path();
};

TEST_F(FontFiles, AreFoundInOrderAndSixteenFoldersDeep) {
  fs::path deep = folder;
  for (int i = 0; i < 16; ++i) deep /= "c";
  fs::create_directories(deep / "c");
  std::vector<fs::path> fonts = {folder / "A.TTF", folder / "b.otf", deep / "x.ttc", folder / "d.ttf"};
  for (const fs::path& file : fonts) write_file(file, "");
  for (const fs::path& file : {folder / ".ttf", folder / "x.ttf.bak", deep / "c/x.ttf"}) write_file(file, "");
  fs::create_directory_symlink(folder, folder / "loop.ttf");
  ASSERT_EQ(::mkfifo((folder / "pipe.ttf").c_str(), 0600), 0);
  EXPECT_EQ(font_scan_ttf(folder), fonts);
  EXPECT_TRUE(font_scan_ttf(folder / "none").empty());
}

TEST_F(FontFiles, TellTheirFacesUnlessDamaged) {
  Bytes bytes = TinyFont{.weight = 700}.bytes();
  FontFace face = faces_of(bytes).at(0);
  EXPECT_EQ(face.families, std::vector<std::string>{"Tiny"});
  EXPECT_EQ(face.style, FaceStyle{700});
  EXPECT_TRUE(face.has_character('I'));
  EXPECT_FALSE(face.has_character('H'));
  EXPECT_TRUE(faces_of(ByteView(bytes).first(200)).empty());
  EXPECT_TRUE(faces_of({}).empty());
}

TEST_F(FontFiles, AreClassifiedByTheirTablesElseByTheirI) {
  using enum FontClass;
  const std::vector<std::pair<int, int>> leaning = {{0, 0}, {150, 700}, {250, 700}, {100, 0}};
  const std::vector<std::pair<int, int>> footed = {{0, 0},     {100, 40}, {100, 700},
                                                   {200, 700}, {200, 40}, {300, 0}};
  const std::pair<TinyFont, FontClass> cases[] = {
      {{.family_class = 8, .fixed_pitch = true}, Monospace},
      {{.contour = footed, .family_class = 8}, SansSerif},
      {{.panose_kind = 2, .panose_serifs = 5}, Serif},
      {{.contour = footed, .panose_kind = 2, .panose_serifs = 11}, SansSerif},
      {{.panose_kind = 3}, Script},
      {{}, SansSerif},
      {{.contour = footed}, Serif},
      {{.contour = leaning}, Script},
      {{.contour = leaning, .italic_angle = -12}, SansSerif},
      {{.contour = {{0, 0}, {100, 0}}}, Unclassified}};
  for (const auto& each : cases) {
    EXPECT_EQ(classify_font_face(*Font::open(faces_of(each.first.bytes()).at(0))), each.second)
        << &each - cases;
  }
}

TEST(OutlineCollector, CutsCurvesInEightAndClosesContours) {
  std::vector<OutlineSegment> segments =
      outline_segments(parse_path_commands("M0 0Q4 8 8 0M0 0C1 1 2 2 3 3L0 0Z"));
  ASSERT_EQ(segments.size(), 18u);
  EXPECT_EQ(segments[3], (OutlineSegment{3, 3.75, 4, 4}));
  EXPECT_EQ(segments[8], (OutlineSegment{8, 0, 0, 0}));
  EXPECT_EQ(segments[17], (OutlineSegment{3, 3, 0, 0}));
}

}  // namespace
}  // namespace purnel
