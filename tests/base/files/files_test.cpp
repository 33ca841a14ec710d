/*
 * Tests reading and writing files, error reports, compression, byte reading and held signals. The
 * `Files` tests each work in a temporary folder of their own; two of them change the effective
 * user for a while, because permissions don't hold root back.
 */
#include "base/files/files.h"

#include <gtest/gtest.h>
#include <unistd.h>
#include <csignal>

#include "base/encodings/compression.h"
#include "base/error.h"
#include "base/files/held_signals.h"
#include "support/temporary_folder.h"

namespace purnel {
namespace {

class Files : public ::testing::Test {
 protected:
  // Stands before `folder_`, since members are initialised in this order and `folder_` is bound to
  // its path.
  const TemporaryFolder temporary_;
  const std::filesystem::path& folder_ = temporary_.path();
};

TEST_F(Files, WritesBehindALinkAndKeepsPermissions) {
  std::filesystem::path file = folder_ / "design.dst";
  write_file(file, std::string_view("old"));
  std::filesystem::permissions(file,
                               std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
  // The target is relative, so it is looked up from the link's folder and not from the working
  // directory.
  std::filesystem::create_symlink("design.dst", folder_ / "link");
  write_file(folder_ / "link", std::string_view("new"));
  EXPECT_EQ(as_text(read_file(file)), "new");
  EXPECT_TRUE(std::filesystem::is_symlink(folder_ / "link"));
  EXPECT_EQ(std::filesystem::status(file).permissions(),
            std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder_), {}), 2) << "a draft was left behind";
}

TEST_F(Files, WritesWhereALinkLeadsThoughNothingIsThereYet) {
  std::filesystem::create_symlink("design.dst", folder_ / "link");
  write_file(folder_ / "link", std::string_view("new"));
  EXPECT_TRUE(std::filesystem::is_symlink(folder_ / "link"));
  EXPECT_EQ(as_text(read_file(folder_ / "design.dst")), "new");
}

TEST_F(Files, WritesIntoAPipeInsteadOfReplacingIt) {
  int ends[2];
  ASSERT_EQ(::pipe(ends), 0);
  // Three bytes fit into the pipe's buffer, so the write returns though nobody reads yet.
  write_file("/dev/fd/" + std::to_string(ends[1]), std::string_view("new"));
  ::close(ends[1]);
  // The reading comes to an end only because the writing end was closed above.
  EXPECT_EQ(as_text(read_file("/dev/fd/" + std::to_string(ends[0]))), "new");
  ::close(ends[0]);
}

TEST_F(Files, LeavesWriteProtectedFilesAlone) {
  std::filesystem::path file = folder_ / "design.dst";
  write_file(file, std::string_view("old"));
  std::filesystem::permissions(file, std::filesystem::perms::owner_read);
  // Anybody may create files in the folder, so only the protection of the file itself can make the
  // write fail.
  std::filesystem::permissions(folder_, std::filesystem::perms::all);
  const uid_t user = ::geteuid(), nobody = 65534;
  ASSERT_EQ(::seteuid(user == 0 ? nobody : user), 0);  // nothing is protected from root
  EXPECT_THROW(write_file(file, std::string_view("new")), Error);
  // Put back before anything else is done, or the rest of the run would go on as the other user.
  ASSERT_EQ(::seteuid(user), 0);
  EXPECT_EQ(as_text(read_file(file)), "old");
}

TEST_F(Files, KeepsTheOldFileInAFolderThatTakesNoNewOne) {
  using std::filesystem::perms;
  std::filesystem::path file = folder_ / "design.dst";
  write_file(file, std::string_view("old"));
  std::filesystem::permissions(file, perms::all);
  // The reverse of the test above: the file may be written, and the folder can be passed through
  // but takes no new entries.
  std::filesystem::permissions(
      folder_, perms::owner_read | perms::owner_exec | perms::group_exec | perms::others_exec);
  const uid_t user = ::geteuid(), nobody = 65534;
  ASSERT_EQ(::seteuid(user == 0 ? nobody : user), 0);
  EXPECT_THROW(write_file(file, std::string_view("new")), Error);
  ASSERT_EQ(::seteuid(user), 0);
  // Without write permission the folder couldn't be emptied.
  std::filesystem::permissions(folder_, perms::all);
  EXPECT_EQ(as_text(read_file(file)), "old");
}

TEST_F(Files, GivesUpOnAStreamWithoutAnEnd) {
  // The device gives zeros for ever, so the reading must give up by itself.
  EXPECT_THROW(read_file("/dev/zero"), Error);
}

TEST_F(Files, FailsInTheSystemsWords) {
  try {
    with_context("reading rose.svg", [&] { return read_file(folder_ / "rose.svg"); });
    FAIL();
  } catch (const Error& error) {
    EXPECT_EQ(error_report(error), "Error: reading rose.svg\n\nCaused by:\n    No such file or directory");
  }
  EXPECT_THROW(write_file(folder_ / "none" / "a", std::string_view("x")), Error);
}

TEST(ErrorReport, NumbersSeveralCausesAndIndentsTheirLines) {
  Error error("outer", Error("middle", Error("first\nsecond")));
  // Several causes are numbered, a single one isn't; the second line of a cause is indented to
  // stand under its first.
  EXPECT_EQ(error_report(error), "Error: outer\n\nCaused by:\n    0: middle\n    1: first\n       second");
  EXPECT_EQ(error_report(Error("alone")), "Error: alone");
}

TEST(Compression, GivesBackWhatWentInAndNoMoreThanAllowed) {
  Bytes bytes(300000, 7);
  // A different last byte shows whether the tail comes through.
  bytes[299999] = 8;
  Bytes packed = deflate_raw(bytes);
  EXPECT_LT(packed.size(), 2000U);
  EXPECT_EQ(inflate_raw(packed, 300000), bytes);
  // One byte too few in the limit throws instead of giving a shortened result.
  EXPECT_THROW(inflate_raw(packed, 299999), Error);
  packed.resize(packed.size() / 2);
  EXPECT_THROW(inflate_raw(packed, 300000), Error);
  // The well-known check value of CRC-32 for these nine digits.
  EXPECT_EQ(crc32(as_bytes("123456789")), 0xcbf43926U);
}

TEST(Bytes, ReadingPastTheEndGivesZerosAndSaysSo) {
  const Bytes bytes{1, 2, 3};
  ByteReader reader(bytes);
  EXPECT_EQ(reader.u16_be(), 0x0102);
  // One byte is left where two are needed: the result is 0 and not 3.
  EXPECT_EQ(reader.u16_le(), 0);
  EXPECT_TRUE(reader.ran_out());
}

TEST(HeldSignals, TakeEffectOnlyAfterwards) {
  // This style runs the test program anew for the child instead of only forking, which is more
  // reliable with threads.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  auto interrupted = [] {
    // The signal waits while `held` lives, so the text is still written; the process dies of it
    // once `held` is gone.
    HeldSignals held;
    std::raise(SIGTERM);
    std::fputs("went on", stderr);
  };
  EXPECT_EXIT(interrupted(), ::testing::KilledBySignal(SIGTERM), "went on");
}

}  // namespace
}  // namespace purnel
