#include "delivery/recording/listing.h"

#include <gtest/gtest.h>

#include "delivery/skitch/hex_dump.h"
#include "support/hex.h"

namespace purnel {
namespace {

AttOp written(std::uint16_t handle, std::string_view value) {
  return {1.5, Direction::ToMachine, AttOpcode::WriteRequest, handle, from_hex(value)};
}

AttOp answered(std::uint16_t handle, std::string_view value) {
  return {2, Direction::FromMachine, AttOpcode::ReadResponse, handle, from_hex(value)};
}

std::string listing(const std::vector<AttOp>& ops, bool all = false) {
  return print_exchanges(pair_exchanges(ops), all);
}

// Handle 3 has the most writes but isn't followed, so its 0703 doesn't count as a command. Handles
// 9 and 5 have one whole command each and 5 is taken; its single byte 00 is too short for a code,
// and the answer read from 5 itself is left out.
TEST(Listing, FollowsTheHandleWithTheMostCommands) {
  std::vector<AttOp> ops = {written(9, "070E"),    written(5, "0000"), written(3, "0703"),
                            written(3, "0703"),    written(5, "00"),   answered(5, "0708"),
                            answered(7, "0C03 01")};
  EXPECT_EQ(listing(ops),
            "    1.500  -> MACHINE_INFO             \n"
            "    2.000  <- 0x0c03                   01\n");
  // Now handle 9 leads with two commands, and the answer from handle 5 appears.
  ops.push_back(written(9, "070C"));
  EXPECT_EQ(listing(ops),
            "    1.500  -> START_SEWING             \n"
            "    2.000  <- EMB_SEWING_DATA_DELETE   \n"
            "    2.000  <- 0x0c03                   01\n"
            "    1.500  -> RESUME                   \n");
}

// An answer is compared with the answer before it, not with the write between them. From 01 02 03
// to 01 05 03 04, the 05 differs and the 04 is new, so both get brackets; bytes that fall away, as
// in the last answer, are not marked.
TEST(Listing, MarksSettingsThatChanged) {
  EXPECT_EQ(listing({answered(7, "0C02 010203"), written(5, "0C02 09"), answered(7, "0C02 01050304"),
                     answered(7, "0C02 01")}),
            "    2.000  <- MACHINE_SETTING_INFO     01 02 03\n"
            "    1.500  -> MACHINE_SETTING_INFO     09\n"
            "    2.000  <- MACHINE_SETTING_INFO     01 [05] 03 [04]\n"
            "    2.000  <- MACHINE_SETTING_INFO     01\n");
}

TEST(Listing, IsBriefUnlessAllIsAskedFor) {
  std::vector<AttOp> ops = {written(5, "0001"), answered(7, "0707 01"), written(5, "1201 02"),
                            written(5, "0705" + hex(Bytes(64, 3))), written(5, "0705" + hex(Bytes(65, 3)))};
  // Serves as the whole line for 64 bytes and as the start of the line for 65, of which the brief
  // form shows 64 and the length, and the full form the last 03 too.
  std::string layout = "    1.500  -> LAYOUT_SEND              " + hex_dump(Bytes(64, 3));
  EXPECT_EQ(listing(ops), layout + "\n" + layout + " … (65 bytes)\n");
  EXPECT_EQ(listing(ops, true),
            "    1.500  -> MACHINE_STATE            \n"
            "    2.000  <- PATTERN_SEWING_INFO      01\n"
            "    1.500  -> SEND_DATA                02\n" +
                layout + "\n" + layout + " 03\n");
}

}  // namespace
}  // namespace purnel
