#include <gtest/gtest.h>

#include <cstdlib>

#include "commands/program.h"
#include "support/tiny_font.h"

namespace purnel {
namespace {

class FontsFolder : public ::testing::Test {
 protected:
  void SetUp() override {
    ::setenv("PURNEL_FONT_DIR", program.folder().c_str(), 1);
    program.write("damaged.ttf", "no font");
    program.write("tiny.ttf", as_text(TinyFont{}.bytes()));
  }
  void TearDown() override { ::unsetenv("PURNEL_FONT_DIR"); }

  std::string convert(const std::string& content) {
    program.write("a.svg",
                  "<svg width='99mm' height='99mm' viewBox='0 0 99 99' font-size='20'>" + content + "</svg>");
    return program.run({"convert", "a.svg", "-o", "a.dst"}).errors;
  }

  Program program;
};

TEST_F(FontsFolder, SingleLineFontsAreSewnAsLines) {
  TinyFont font{"One Line", {{0, 0}, {0, 700}, {300, 700}, {0, 700}}};
  program.write("line.ttf", as_text(font.bytes()));
  std::string said = convert("<text font-family='one line'>II</text>");
  EXPECT_NE(said.find("16.0 × 14.0 mm"), said.npos) << said;
}

TEST_F(FontsFolder, OtherFontsHelpOutWithAllButSingleLetters) {
  const std::string alone = "<text font-family='Tiny'>";
  EXPECT_NE(convert(alone + "IH</text>").find("has no \"H\"; it's left out."), std::string::npos);
  for (const std::string& helped :
       {alone + "I ♥ 2</text>", alone + "I Δήμος</text>", alone + "H</text>",
        std::string("<text font-family='Tiny, serif'>IH</text>"),
        std::string("<style>text { font-family: Tiny }</style><text>I Ж</text>")}) {
    EXPECT_EQ(convert(helped).find("has no"), std::string::npos) << helped;
  }
}

}  // namespace
}  // namespace purnel
