#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>

#include "commands/program.h"

// What a run leaves behind when the disk, the memory or whoever listens fails it.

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
