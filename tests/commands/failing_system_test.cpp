#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>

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

  /// The exit status of `purnel` with these arguments, in a shell that has done something first.
  int run_after(const std::string& preparation, const std::string& arguments) const {
    std::string line =
        "cd " + program.folder().string() + " && " + preparation + " && exec " PURNEL_PROGRAM " " + arguments;
    int status = std::system(line.c_str());
    return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
  }

  std::ptrdiff_t file_count() const {
    return std::distance(std::filesystem::directory_iterator(program.folder()), {});
  }

  Program program;
};

TEST_F(FailingSystem, ALimitOnFileSizesCostsNoOldFileWhateverItsName) {
  for (const std::string& name : {std::string("a.dst"), std::string(251, 'a') + ".dst"}) {
    program.write(name, "old");
    program.write("said", "");
    std::ptrdiff_t files = file_count();
    EXPECT_EQ(run_after("ulimit -f 4", "convert a.svg -o " + name + " 2>said"), 1);
    EXPECT_TRUE(program.read("said").starts_with("Error: writing " + name + "\n"));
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
  EXPECT_EQ(run_after("true", "convert a.svg -o a.exp 2>&" + std::to_string(ends[1])), 0);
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
  const std::string picture = "convert -o b.dst " PURNEL_SOURCE_DIR "/tests/image/pictures/";
  const std::pair<std::string, std::string> cases[] = {
      {PURNEL_LIBRARY_bz2, "convert bx.svg -o b.dst"},
      {PURNEL_LIBRARY_fontconfig, "convert text.svg -o b.dst"},
      {PURNEL_LIBRARY_harfbuzz, "convert text.svg -o b.dst"},
      {PURNEL_LIBRARY_icuuc, "convert text.svg -o b.dst"},
      {PURNEL_LIBRARY_icui18n, "convert ü.svg -o b.dst"},
      {PURNEL_LIBRARY_cairo, "convert a.svg -o b.png"},
      {PURNEL_LIBRARY_png, picture + "clear_interlaced.png"},
      {PURNEL_LIBRARY_jpeg, picture + "baseline.jpg"},
      {PURNEL_LIBRARY_jpeg, "convert photo.svg -o b.dst"},
      {PURNEL_LIBRARY_gif, picture + "interlaced.gif"},
      {PURNEL_LIBRARY_tiff, picture + "palette.tif"},
      {PURNEL_LIBRARY_webp, picture + "clear.webp"},
      {PURNEL_LIBRARY_webpdemux, picture + "animated.webp"},
      {PURNEL_LIBRARY_systemd, "skitch info"}};
  // The loader looks here first, and gives up at an empty file.
  const std::string here = "export LD_LIBRARY_PATH=$PWD PURNEL_FONT_DIR=$PWD";
  for (const auto& [library, arguments] : cases) {
    program.write(library, "");
    EXPECT_EQ(run_after(here, arguments + " 2>said"), 1) << library;
    const std::string said = program.read("said");
    EXPECT_NE(said.find(library, said.find("Error: this needs a library")), said.npos) << said;
    std::filesystem::remove(program.folder() / library);
  }
  for (const auto& [library, arguments] : cases) program.write(library, "");
  EXPECT_EQ(run_after(here, "convert a.svg -o b.dst 2>said"), 0) << program.read("said");
}

#ifndef __SANITIZE_ADDRESS__  // which needs more addresses than any limit allows
TEST_F(FailingSystem, WithLittleMemoryAFileIsRightOrIsNotThere) {
  program.write("a.svg", "<svg width='700mm' viewBox='0 0 700 700'><path d='M0 0H700V700H0Z'/></svg>");
  ASSERT_EQ(program.run({"convert", "a.svg", "-o", "right.dst"}).status, 0);
  int failures = 0;
  for (int megabytes : {12, 16, 24, 32}) {
    std::filesystem::remove(program.folder() / "a.dst");
    int status = run_after("ulimit -d " + std::to_string(megabytes * 1024), "convert a.svg -o a.dst 2>said");
    EXPECT_LE(status, 1) << megabytes;
    EXPECT_TRUE(program.has("a.dst") ? program.read("a.dst") == program.read("right.dst") : status == 1)
        << megabytes << " MB: " << program.read("said");
    failures += status;
  }
  EXPECT_GT(failures, 0) << "the limits are too wide to show anything";
}
#endif

}  // namespace
}  // namespace purnel
