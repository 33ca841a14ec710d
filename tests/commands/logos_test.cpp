#include <gtest/gtest.h>

#include "commands/program.h"
#include "support/painted_picture.h"
#include "support/pictures.h"

namespace purnel {
namespace {

class Logos : public ::testing::Test {
 protected:
  void SetUp() override {
    program.write("RING.PNG", as_text(png_of(ring_picture({220, 30, 30}, paper_white))));
  }
  Program program;
};

TEST_F(Logos, AreConvertedAndPlaced) {
  const ProgramRun run = program.run({"convert", "RING.PNG", "--place", "RING.PNG", "-o", "ring.pes"});
  EXPECT_EQ(run.status, 0) << run.errors;
  EXPECT_NE(run.errors.find("placed RING.PNG (1 objects)\n"), std::string::npos) << run.errors;
  EXPECT_NE(run.errors.find("color 1: #dc1e1e"), std::string::npos) << run.errors;
  EXPECT_EQ(run.errors.find("purnel photo"), std::string::npos) << run.errors;
}

TEST_F(Logos, AreToldFromPhotos) {
  auto shades = [](Point p) { return rounded_rgb({3 * p.x, 255 - 4 * p.y, 2 * p.x + p.y}); };
  program.write("me.png", as_text(png_of(painted_picture(80, 60, shades))));
  const ProgramRun run = program.run({"info", "me.png"});
  EXPECT_TRUE(
      run.errors.starts_with("me.png: Its many shades become patches of plain color. For a photo, use "
                             "`purnel photo`.\n"))
      << run.errors;

  program.write("white.png", as_text(png_of(ring_picture(paper_white, Paint()))));
  EXPECT_EQ(program.run({"info", "white.png"}).errors.find("many shades"), std::string::npos);
}

TEST_F(Logos, AreMadeToFitTheHoop) {
  program.write("tall.png", as_text(png_of(painted_picture(20, 60, [](Point) { return Rgb{220, 30, 30}; }))));
  const std::pair<std::vector<std::string>, std::string> cases[] = {
      {{"info", "tall.png"}, " × 91.8 mm"},
      {{"check", "tall.png", "--machine", "brother-pe800"}, "within the limits"},
      {{"convert", "tall.png", "-o", "x.pes", "--machine", "brother-pe800"}, " × 171.8 mm"},
      {{"convert", "tall.png", "-o", "x.pes", "--hoop", "60x60"}, " × 51.8 mm"},
      {{"convert", "tall.png", "-o", "x.pes", "--hoop", "60x60", "--place", "tall.png"}, " × 51.8 mm"}};
  for (const auto& [arguments, expected] : cases) {
    const ProgramRun run = program.run(arguments);
    EXPECT_NE(run.errors.find(expected), std::string::npos) << run.errors;
  }
}

TEST_F(Logos, SayWhenTheyCannotBeRead) {
  program.write("words.jpg", "no picture");
  const ProgramRun run = program.run({"info", "words.jpg"});
  EXPECT_EQ(run.status, 1);
  EXPECT_TRUE(run.errors.starts_with("Error: tracing words.jpg\n\nCaused by:\n    could not decode image: "))
      << run.errors;
}

}  // namespace
}  // namespace purnel
