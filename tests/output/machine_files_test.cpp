#include "output/machine_files.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include "base/error.h"
#include "base/files/files.h"
#include "formats/inf.h"
#include "support/hex.h"
#include "support/temporary_folder.h"

namespace purnel {
namespace {

StitchedDesign bar() {
  StitchedDesign design;
  design.blocks.push_back({{{{{0, 0}, {30, 0}}}}, {0xff, 0, 0}});
  return design;
}

TEST(MachineFiles, TheExtensionChoosesTheFormat) {
  const std::pair<const char*, const char*> beginnings[] = {
      {"PES", "23 50 45 53"}, {"pec", "23 50 45 43"}, {"Dst", "4C 41 3A 20"}, {"exp", "80 04 00 00"},
      {"jef", "7C 00 00 00"}, {"vp3", "25 76 73 6D"}, {"pen", "00 00 00 00"}};
  for (auto [extension, beginning] : beginnings) {
    EXPECT_EQ(hex(ByteView(write_machine_file(bar(), extension, {})).first(4)), beginning) << extension;
  }
  const std::pair<const char*, const char*> unknown[] = {{"JPEG", "jpeg"}, {"pes ", "pes "}, {"", ""}};
  for (auto [extension, shown] : unknown) {
    try {
      write_machine_file(bar(), extension, {});
      ADD_FAILURE() << extension;
    } catch (const Error& error) {
      EXPECT_EQ(error.message(), "unknown machine format '." + std::string(shown) +
                                     "' (use pes, dst, exp, jef, vp3, pec or pen)");
    }
  }
}

TEST(MachineFiles, ColoursLieBesideAnExpUnlessSomeoneElsesFileDoes) {
  const TemporaryFolder folder;
  const std::filesystem::path inf = folder.path() / "rose.inf";
  auto write = [&] { return write_companion_files(bar(), "EXP", folder.path() / "rose.EXP"); };

  EXPECT_EQ(write().written, (std::vector{inf}));
  Bytes own = read_file(inf);
  write_file(inf, write_inf(std::vector<Rgb>(12)));
  EXPECT_EQ(write().written, (std::vector{inf}));
  EXPECT_EQ(read_file(inf), own);

  write_file(inf, "[colors]");
  EXPECT_EQ(write().kept, (std::vector{inf}));
  EXPECT_EQ(as_text(read_file(inf)), "[colors]");

  std::filesystem::remove(inf);
  ASSERT_EQ(::mkfifo(inf.c_str(), 0600), 0);
  EXPECT_EQ(write().kept, (std::vector{inf}));

  std::filesystem::remove(inf);
  std::filesystem::create_directory(inf);
  EXPECT_THROW(write(), Error);
  EXPECT_TRUE(write_companion_files(bar(), "pes", folder.path() / "rose.pes").written.empty());
}

}  // namespace
}  // namespace purnel
