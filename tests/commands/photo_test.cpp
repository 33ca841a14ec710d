#include <gtest/gtest.h>

#include "base/encodings/base64.h"
#include "commands/program.h"
#include "image/load_image.h"
#include "support/pictures.h"

namespace purnel {
namespace {

bool says(const ProgramRun& run, std::string_view text) {
  return run.errors.find(text) != std::string::npos;
}

TEST(PhotoCommand, FitsTheHoopAndTakesItsThread) {
  Program program;
  program.write("me.png", as_text(png_of(even_picture(125, 100, 255))));
  const std::pair<std::vector<std::string>, std::string> cases[] = {
      {{"--width", "100"}, "wrote me.pes\nphoto: 100.0 × 80.0 mm, 50 rows\n"},
      {{}, "photo: 80.0 × 64.0 mm"},
      {{"--hoop", "200x61"}, "photo: 61.0 × 48.8 mm"},
      {{"--machine", "brother-pe800"}, "photo: 104.0 × 83.2 mm"},
      {{}, "#1d2238"},
      {{"--dark-fabric"}, "#f0f0f0"},
      {{"--dark-fabric", "--thread", "##00FF00"}, "#00ff00"}};
  for (auto [arguments, expected] : cases) {
    arguments.insert(arguments.begin(), {"photo", "me.png", "-o", "me.pes"});
    const ProgramRun run = program.run(arguments);
    EXPECT_TRUE(run.status == 0 && says(run, expected)) << run.errors;
  }
}

TEST(PhotoCommand, ShowsDarkFabricDark) {
  Program program;
  program.write("me.png", as_text(png_of(even_picture(8, 8, 255))));
  for (bool dark : {false, true}) {
    std::vector<std::string> arguments = {"photo", "me.png", "-o", "x.svg", "-o", "x.png", "-o", "x.html"};
    if (dark) arguments.emplace_back("--dark-fabric");
    ASSERT_EQ(program.run(arguments).status, 0);
    EXPECT_EQ(program.read("x.svg").find("fill=\"#202024\"") != std::string::npos, dark);
    const std::string sheet = program.read("x.html");
    const std::size_t start = sheet.find("base64,") + 7;
    for (const Bytes& png : {to_bytes(program.read("x.png")),
                             base64_bytes(sheet.substr(start, sheet.find('"', start) - start))}) {
      EXPECT_EQ(load_image(png).pixels.at(0) < 64, dark);
    }
  }
}

TEST(PhotoCommand, RefusesBeforeItWrites) {
  Program program;
  const Bytes picture = png_of(even_picture(8, 8, 0));
  program.write("me.png", as_text(picture));
  program.write("text.png", "hello");
  const std::pair<std::vector<std::string>, std::string> cases[] = {
      {{"gone.png", "--thread", "+f+f+f"}, "Error: --thread is a color as RRGGBB (1d2238)"},
      {{"gone.png"}, "Error: reading gone.png"},
      {{"text.png"}, "Error: could not decode image"},
      {{"me.png", "--width", "nan"}, "Error: a photo is sewn 5 to 1000 mm wide"},
      {{"me.png", "-o", "./me.png"}, "is a file that this design is made from"}};
  for (auto [arguments, expected] : cases) {
    arguments.insert(arguments.begin(), {"photo", "-o", "me.pes"});
    const ProgramRun run = program.run(arguments);
    EXPECT_TRUE(run.status == 1 && says(run, expected)) << run.errors;
  }
  EXPECT_FALSE(program.has("me.pes"));
  EXPECT_EQ(program.read("me.png"), as_text(picture));
}

TEST(PhotoObject, IsFilledWithoutItsPictureAndSaysSo) {
  Program program;
  program.write("a.svg", "<svg width='50mm'><rect id='me_photo' width='90' height='90'/></svg>");
  EXPECT_TRUE(says(program.run({"info", "a.svg"}), "note: me: This photo's picture isn't in the design"));
}

TEST(PhotoObject, IsSewnFromThePictureInTheDesignOrSaysWhyNot) {
  auto info = [](const std::string& href) {
    Program program;
    program.write("a.svg",
                  "<svg xmlns='http://www.w3.org/2000/svg' width='50mm' height='50mm' viewBox='0 0 50 50'>"
                  "<image id='i' width='40' height='16' href='" +
                      href +
                      "'/>"
                      "<rect id='me_photo' data-purnel-photo='i' width='40' height='16'/></svg>");
    return program.run({"info", "a.svg"});
  };
  const std::string digits = base64_text(png_of(even_picture(5, 2, 255)));
  const std::pair<std::string, std::string> cases[] = {
      {"DATA:image/PNG;base64," + digits.substr(0, 9) + "&#10; " + digits.substr(9), "40.0 × 14.4 mm, 1"},
      {"me.png", "This photo isn't sewn: its picture isn't embedded in the drawing."},
      {"data:image/png;base64,AAAA", "its picture can't be read (could not decode image"},
      {"data:image/png;base64,AB==", "its picture can't be read (the Base64 text ends in stray bits)"},
      {"data:image/png;base64,A=AA", "foreign character"},
      {"data:image/png;base64,AAA", "inside a group"}};
  for (const auto& [href, expected] : cases) {
    const ProgramRun run = info(href);
    EXPECT_TRUE(run.status == 0 && says(run, expected)) << run.errors;
  }
}

}  // namespace
}  // namespace purnel
