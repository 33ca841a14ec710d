/*
 * Checks run_child with real programs: feeding and reading all pipes at once, the cap on output,
 * the end of a child along with its parent, and what a child is given. After each test the fixture
 * makes sure that no child process remains.
 */
#include "platform/child.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <future>

#include "base/files/held_signals.h"

namespace purnel {
namespace {

class Child : public ::testing::Test {
  // Writing to a pipe that nobody reads raises SIGPIPE, which by default ends the process. The run
  // of `true` below can lead to that.
  void SetUp() override { survive_failed_writes(); }
  // waitpid gives -1 only if there are no children at all. It would give 0 for one that still
  // runs, and an id for one that has ended but wasn't collected.
  void TearDown() override { EXPECT_EQ(::waitpid(-1, nullptr, WNOHANG), -1) << "a child was left behind"; }
};

TEST_F(Child, ServesThreeFullPipesAtOnce) {
  const std::string input(ChildResult::most_bytes, 'x');
  // tee fills both outputs while input is still coming, so serving the pipes one after another
  // would block both sides.
  ChildResult result = run_child({{"sh", "-c", "tee /dev/stderr; exit 3"}, as_bytes(input)});
  EXPECT_EQ(result.status, 3);
  EXPECT_TRUE(result.output == input && result.errors == input);
  EXPECT_FALSE(result.output_is_cut);
  EXPECT_EQ(run_child({{"true"}, as_bytes(input)}).status, 0) << "it need not read";
}

TEST_F(Child, IsEndedWhenItSaysTooMuch) {
  // The sleep keeps the pipe open, so the run ends soon only if the child is killed once the cap
  // is passed.
  ChildResult result = run_child({{"sh", "-c", "head -c 2097153 /dev/zero; exec sleep 1000"}});
  EXPECT_TRUE(result.output_is_cut);
  EXPECT_EQ(result.output.size(), ChildResult::most_bytes);
  EXPECT_EQ(run_child({{"sh", "-c", "yes >&2"}}).errors.size(), ChildResult::most_bytes);
}

TEST_F(Child, EndsWithTheProcessThatStartedIt) {
  // The child inherits this pipe. It is closed when the child is gone, and written to if that lives on.
  int ends[2];
  ASSERT_EQ(::pipe(ends), 0);
  const std::string script = "kill $PPID; read -t 20 <> <(:); echo >&" + std::to_string(ends[1]);
  // The script kills its parent, so this runs in the separate process that EXPECT_EXIT starts.
  EXPECT_EXIT(run_child({{"bash", "-c", script}}), ::testing::KilledBySignal(SIGTERM), "");
  ::close(ends[1]);
  char said = 0;
  // End of file comes once all copies of the writing end are closed, which is why the test closes
  // its own first. A child that lived on would write a line after 20 seconds, and this would read
  // 1 byte.
  EXPECT_EQ(::read(ends[0], &said, 1), 0);
  ::close(ends[0]);
}

TEST_F(Child, GetsItsWordsAndVariablesAsTheyAre) {
  EXPECT_EQ(run_child({{"echo", "$HOME; *"}}).output, "$HOME; *\n");
  // printenv is found although the child's own PATH is useless, so the search doesn't use the new
  // value.
  EXPECT_EQ(run_child({{"printenv", "PATH"}, {}, {"PATH=*"}}).output, "*\n");
  EXPECT_THROW(run_child({{"purnel-has-no-such-helper"}}), ChildNotStarted);
}

TEST_F(Child, InheritsNoPipesOfOtherThreads) {
  // ls lists its own open files, so a pipe inherited from a run in another thread would show up as
  // an extra number.
  auto open_files = [] { return run_child({{"ls", "/proc/self/fd"}}).output; };
  const std::string alone = open_files();
  std::vector<std::future<std::string>> runs(48);
  for (auto& run : runs) run = std::async(std::launch::async, open_files);
  for (auto& run : runs) EXPECT_EQ(run.get(), alone);
}

}  // namespace
}  // namespace purnel
