#include <gtest/gtest.h>
#include <unistd.h>

#include "commands/program.h"
#include "support/bx_file.h"

// What a run leaves behind when the disk, the memory, a library or whoever listens fails it.

namespace purnel {
namespace {

class FailingSystem : public ::testing::Test {
 protected:
  void SetUp() override {
    program.write("a.svg", "<svg width='200mm' viewBox='0 0 200 200'><path d='M0 0H200V200H0Z'/></svg>");
  }

  std::ptrdiff_t file_count() const {
    return std::distance(std::filesystem::directory_iterator(program.folder()), {});
  }

  Program program;
};

TEST_F(FailingSystem, ALimitOnFileSizesCostsNoOldFileWhateverItsName) {
  for (const std::string& name : {std::string("a.dst"), std::string(251, 'a') + ".dst"}) {
    program.write(name, "old");
    std::ptrdiff_t files = file_count();
    ProgramRun run = program.run_line("ulimit -f 4 && purnel convert a.svg -o " + name);
    EXPECT_EQ(run.status, 1);
    EXPECT_TRUE(run.errors.starts_with("Error: writing " + name + "\n")) << run.errors;
    EXPECT_EQ(program.read(name), "old");
    EXPECT_EQ(file_count(), files) << "a draft was left behind";

    EXPECT_EQ(program.run({"convert", "a.svg", "-o", name}).status, 0);
    EXPECT_NE(program.read(name), "old");
  }
}

TEST_F(FailingSystem, APipeThatNobodyReadsEndsNoRun) {
  int ends[2];
  ASSERT_EQ(::pipe(ends), 0);
  ::close(ends[0]);
  EXPECT_EQ(program.run_line("purnel convert a.svg -o a.exp 2>&" + std::to_string(ends[1])).status, 0);
  ::close(ends[1]);
  EXPECT_TRUE(program.has("a.inf"));
}

TEST_F(FailingSystem, AMissingLibraryIsNamedAndOnlyThoseWhoNeedItMissIt) {
  program.write("block.bx", as_text(bx_file("Block")));
  program.write("bx.svg", "<svg><text font-family='Block'>H</text></svg>");
  program.write("ü.svg", "<svg><path d='M0 0h90v9z'/></svg>");
  program.write("text.svg", "<svg><text>é</text></svg>");
  program.write("photo.svg",
                "<svg><image id='i' href='data:image/jpeg;base64,/9j/' width='40' height='16'/>"
                "<rect id='me_photo' data-purnel-photo='i' width='40' height='16'/></svg>");
  std::filesystem::create_directory_symlink(PURNEL_SOURCE_DIR "/tests/image/pictures",
                                            program.folder() / "pictures");
  const std::pair<std::string, std::string> cases[] = {
      {PURNEL_LIBRARY_bz2, "convert bx.svg -o b.dst"},
      {PURNEL_LIBRARY_fontconfig, "convert text.svg -o b.dst"},
      {PURNEL_LIBRARY_harfbuzz, "convert text.svg -o b.dst"},
      {PURNEL_LIBRARY_icuuc, "convert text.svg -o b.dst"},
      {PURNEL_LIBRARY_icui18n, "convert ü.svg -o b.dst"},
      {PURNEL_LIBRARY_cairo, "convert a.svg -o b.png"},
      {PURNEL_LIBRARY_png, "convert pictures/clear_interlaced.png -o b.dst"},
      {PURNEL_LIBRARY_jpeg, "convert pictures/baseline.jpg -o b.dst"},
      {PURNEL_LIBRARY_jpeg, "convert photo.svg -o b.dst"},
      {PURNEL_LIBRARY_gif, "convert pictures/interlaced.gif -o b.dst"},
      {PURNEL_LIBRARY_tiff, "convert pictures/palette.tif -o b.dst"},
      {PURNEL_LIBRARY_webp, "convert pictures/clear.webp -o b.dst"},
      {PURNEL_LIBRARY_webpdemux, "convert pictures/animated.webp -o b.dst"},
      {PURNEL_LIBRARY_systemd, "skitch info"}};
  // The loader looks here first, and gives up at an empty file.
  const std::string here = "export LD_LIBRARY_PATH=\"$PWD\" PURNEL_FONT_DIR=\"$PWD\" && purnel ";
  for (const auto& [library, arguments] : cases) {
    program.write(library, "");
    const auto [status, output, said] = program.run_line(here + arguments);
    EXPECT_EQ(status, 1) << library;
    EXPECT_NE(said.find(library, said.find("Error: this needs a library")), said.npos) << said;
    std::filesystem::remove(program.folder() / library);
  }
  for (const auto& [library, arguments] : cases) program.write(library, "");
  ProgramRun run = program.run_line(here + "convert a.svg -o b.dst");
  EXPECT_EQ(run.status, 0) << run.errors;
}

#ifndef __SANITIZE_ADDRESS__  // which needs more addresses than any limit allows
TEST_F(FailingSystem, WithLittleMemoryAFileIsRightOrIsNotThere) {
  program.write("a.svg", "<svg width='700mm' viewBox='0 0 700 700'><path d='M0 0H700V700H0Z'/></svg>");
  ASSERT_EQ(program.run({"convert", "a.svg", "-o", "right.dst"}).status, 0);
  int failures = 0;
  for (int megabytes : {12, 16, 24, 32}) {
    std::filesystem::remove(program.folder() / "a.dst");
    ProgramRun run = program.run_line("ulimit -d " + std::to_string(megabytes * 1024) +
                                      " && purnel convert a.svg -o a.dst");
    EXPECT_LE(run.status, 1) << megabytes;
    EXPECT_TRUE(program.has("a.dst") ? program.read("a.dst") == program.read("right.dst") : run.status == 1)
        << megabytes << " MB: " << run.errors;
    failures += run.status;
  }
  EXPECT_GT(failures, 0) << "the limits are too wide to show anything";
}
#endif

}  // namespace
}  // namespace purnel
