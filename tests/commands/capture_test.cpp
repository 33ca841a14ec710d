#include <gtest/gtest.h>

#include "commands/program.h"
#include "support/hex.h"
#include "support/recordings.h"

namespace purnel {
namespace {

TEST(CaptureCommand, ListsTheConversation) {
  Program purnel;
  purnel.write("a.log", as_text(btsnoop_file({{0, true, att_packet(from_hex("12 0E00 0001"))},
                                              {1'500'000, true, att_packet(from_hex("12 0E00 0C02"))},
                                              {1'550'000, false, att_packet(from_hex("1B 1000 0C02 3F"))}})));
  const std::string settings =
      "    1.500  -> MACHINE_SETTING_INFO     \n"
      "    1.550  <- MACHINE_SETTING_INFO     3f\n";
  EXPECT_EQ(purnel.run({"capture", "a.log"}).output, settings);
  EXPECT_EQ(purnel.run({"capture", "a.log", "--all"}).output,
            "    0.000  -> MACHINE_STATE            \n" + settings);
}

TEST(CaptureCommand, ListsOtherDevicesOnlyRaw) {
  Program purnel;
  purnel.write("a.pklg", as_text(packet_logger_file({{0, true, att_packet(from_hex("12 0E00 ABCD"))}},
                                                    std::endian::big)));
  ProgramRun run = purnel.run({"capture", "a.pklg"});
  EXPECT_EQ(run.status, 1);
  EXPECT_EQ(run.errors, "Error: no Skitch traffic found in a.pklg (1 ATT operations); try --raw\n");
  run = purnel.run({"capture", "a.pklg", "--raw"});
  EXPECT_EQ(run.status, 0);
  EXPECT_EQ(run.output, "    0.000  ToMachine op 0x12 handle 0x000e  ab cd\n");
}

}  // namespace
}  // namespace purnel
