#include <gtest/gtest.h>

#include <cstdlib>

#include "commands/program.h"
#include "support/bx_file.h"
#include "support/letterings.h"

namespace purnel {
namespace {

class BxFonts : public ::testing::Test {
 protected:
  void SetUp() override {
    ::setenv("PURNEL_FONT_DIR", program.folder().c_str(), 1);
    program.write("damaged.bx", "BX001");
    program.write("block.BX", as_text(bx_file("Block")));
  }
  void TearDown() override { ::unsetenv("PURNEL_FONT_DIR"); }

  std::string convert(const std::string& content, std::vector<std::string> arguments = {"convert", "a.svg"}) {
    program.write("a.svg",
                  "<svg width='99mm' height='99mm' viewBox='0 0 99 99' font-family='Block' font-size='10'>" +
                      content + "</svg>");
    arguments.insert(arguments.end(), {"-o", "a.dst"});
    return program.run(arguments).errors;
  }

  static std::string lettering(const std::string& options, const std::string& text,
                               const std::string& name = "text") {
    return "<text font-size='5' id='" + lettering_id(name, "font=Block;size=10;" + options, text) +
           "'>H</text>";
  }

  Program program;
};

TEST_F(BxFonts, SewTheirOwnStitchesWhereTheTextPutsThem) {
  const std::pair<std::string, std::string> cases[] = {
      {"<text x='20' y='50'>HH</text>", "12.0 × 10.0 mm"},
      {"<text letter-spacing='1' font-family='serif, block'>H h</text>", "17.3 × 10.0 mm"},
      {"<text>H<tspan x='0' dy='15'>H</tspan></text>", "6.0 × 25.0 mm"},
      {"<text text-anchor='end'>H<tspan x='0' y='0' text-anchor='middle'>H</tspan></text>", "9.0 × 10.0 mm"},
      {"<text>H<tspan visibility='hidden'>H</tspan></text>", "6.0 × 10.0 mm"},
      {"<path id='p' d='M0 0V20' fill='none'/><text><textPath href='#p'>HHHH</textPath></text>",
       "10.0 × 18.0 mm"},
      {"<path id='p' d='M0 0V20' fill='none'/><text x='9'><textPath href='#p'>HHH</textPath></text>",
       "10.0 × 12.0 mm"},
      {"<path id='p' d='M0 0V20'/><text><textPath href='#p'>HHHH</textPath></text>", "past the ends of"},
      {"<text>HéH</text>", "The font \"Block\" has no \"é\"; it's left out."},
      {lettering("", "HH"), "12.4 × 10.0 mm"},
      {lettering("align=left;kern=2:3", "H\nH"), "9.0 × 25.0 mm"},
      {"<g transform='rotate(90)'>" + lettering("", "HH") + "</g>", "10.0 × 12.4 mm"}};
  for (const auto& [svg, words] : cases) {
    std::string said = convert(svg);
    EXPECT_NE(said.find(words), said.npos) << svg << "\n" << said;
    EXPECT_EQ(said.find("isn't installed"), said.npos) << said;
  }
}

TEST_F(BxFonts, SayWhyTheyAreNotUsed) {
  program.write("bought.bx", as_text(bx_file_around("Shapes", {1, 0, 0, 0})));
  const std::pair<std::string, std::string> cases[] = {
      {"<text font-family='Damaged'>H</text>",
       "\"Damaged\" can't be used: its letters aren't there (a native"},
      {"<text font-family='Shapes, sans-serif'>H</text>", "\"Shapes\" can't be used: no letters"},
      {"<text font-family='bought'>H</text>", "\"bought\" can't be used: no letters"},
      {"<text font-family='serif'>H<tspan font-family='Block'>H</tspan></text>", "\"Block\" is a BX font"},
      {"<text font-family='Lost'>H</text>", "\"Lost\" isn't installed"}};
  for (const auto& [svg, words] : cases) {
    std::string said = convert(svg);
    EXPECT_NE(said.find(words), said.npos) << svg << "\n" << said;
  }
  program.write("liberation sans.bx", "BX001");
  EXPECT_EQ(convert("<text font-family='Liberation Sans'>H</text>").find("can't be used"), std::string::npos);
}

TEST_F(BxFonts, AreJoinedAsTheirLetteringSays) {
  // 7 mm lie between the end of an H and the start of the next one's line, and 10 mm in height.
  auto trims = [&](const std::string& link, const std::string& name = "text") {
    std::string said = convert(lettering("spacing=7;link=" + link, "HHH", name));
    return said.at(said.find(" trims") - 1) - '0';
  };
  int uncut = trims("r13");
  EXPECT_EQ(trims("r12"), uncut + 2);
  EXPECT_EQ(trims("r13", "text_letters=0t"), uncut + 1);
  EXPECT_EQ(trims("none", "text_letters=1r"), uncut + 1);
}

}  // namespace
}  // namespace purnel
