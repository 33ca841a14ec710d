/*
 * Checks the bytes of single messages to the machine and the reading of its replies, without any
 * connection. Payloads are compared as hex text, with numbers low byte first.
 */
#include <gtest/gtest.h>

#include "delivery/skitch/payloads.h"
#include "delivery/skitch/replies.h"
#include "support/stand_in_skitch.h"

namespace purnel {
namespace {

TEST(SkitchPayloads, AnnounceLengthAndSum) {
  EXPECT_EQ(hex(data_info(Bytes(1001, 1))), "03 E9 03 00 00 E9 03");
  // 258 × 255 is 65790, which leaves 254 (FE 00) in 16 bits.
  EXPECT_EQ(hex(data_info(Bytes(258, 0xFF))), "03 02 01 00 00 FE 00");  // the sum has wrapped
}

TEST(SkitchPayloads, CutTheDataIntoChunks) {
  EXPECT_TRUE(split_chunks({}).empty());
  EXPECT_EQ(split_chunks(Bytes(1000, 7)).size(), 2U);
  std::vector<DataChunk> chunks = split_chunks(Bytes(1001, 7));
  ASSERT_EQ(chunks.size(), 3U);
  // A chunk is its offset (500 is F4 01 00 00), its data and the low byte of the data's sum: 500 ×
  // 7 is 3500, or 0x0DAC. The offset isn't summed.
  EXPECT_EQ(hex(chunks[1]), "F4 01 00 00 " + hex(Bytes(500, 7)) + " AC");
  EXPECT_EQ(hex(chunks[2]), "E8 03 00 00 07 07");
}

TEST(SkitchPayloads, CentreTheDesign) {
  struct Case {
    MachineExtents box;
    const char* layout;
  };
  // The first pair is the shift, the negated centre, and the later four are the shifted box: -100
  // to 300 has its centre at 100 and becomes -200 to 200. A side above 700 sets the flag. For 701
  // the centre 350.5 rounds away from zero to 351, giving -351 to 350, and their sum -1 comes near
  // the end. A shift of -40001 is held at -32768 (0080), but the box is still computed from the
  // full value.
  for (const auto& [box, layout] : {
           Case{{-100, -50, 300, 150}, "9CFF CEFF 6400 6400 0000 00 00 38FF 9CFF C800 6400 0000 0000"},
           Case{{0, 0, 700, 700}, "A2FE A2FE 6400 6400 0000 00 00 A2FE A2FE 5E01 5E01 0000 0000"},
           Case{{0, 0, 701, 10}, "A1FE FBFF 6400 6400 0000 00 01 A1FE FBFF 5E01 0500 FFFF 0000"},
           Case{{0, -701, 0, 0}, "0000 5F01 6400 6400 0000 00 01 0000 A2FE 0000 5F01 0000 0100"},
           Case{{40000, 0, 40002, 0}, "0080 0000 6400 6400 0000 00 00 FFFF 0000 0100 0000 0000 0000"},
       }) {
    EXPECT_EQ(hex(design_extents(box)), hex(from_hex(layout)));
  }
}

TEST(SkitchPayloads, NameEveryUploadAnew) {
  Bytes uuid = new_pattern_uuid();
  ASSERT_EQ(uuid.size(), 16U);
  // Version 4 and the variant bits 10 mark a random UUID.
  EXPECT_EQ(uuid[6] >> 4, 4);
  EXPECT_EQ(uuid[8] >> 6, 2);
  EXPECT_NE(uuid, new_pattern_uuid());
}

TEST(SkitchReplies, TellWhatTheMachineIs) {
  Bytes reply = from_hex(StandInSkitch::info);
  ASSERT_EQ(reply.size(), 52U);
  SkitchInfo info = parse_machine_info(reply).value();
  EXPECT_EQ(info.address, "01:23:45:67:89:AB");
  EXPECT_EQ(info.info_word, 0x1234);
  EXPECT_EQ(parse_machine_info(Bytes(52, 0))->firmware, "0.00.0");
  EXPECT_FALSE(parse_machine_info(Bytes(51, 0)));
}

TEST(SkitchReplies, LoseTheFillingOfTexts) {
  Bytes field = from_hex("41 42 00 20 FF 00 00");
  EXPECT_EQ(fixed_text(field, 0, 3), "AB");
  // Zeros are cut from the end first and spaces after them, so a zero before a space stays.
  EXPECT_EQ(fixed_text(field, 0, 4), std::string("AB\0", 3));
  EXPECT_EQ(fixed_text(field, 3, 7), "\uFFFD");
  EXPECT_EQ(fixed_text(field, 5, 7), "");
}

TEST(SkitchReplies, MayLackTheErrorAndNameNoState) {
  MachineStatus status = parse_machine_status(from_hex("0001 13 00"));
  EXPECT_EQ(machine_state_text(status.state), "Unknown(19)");
  // The reply ends before the error's place, and 0xDD is filled in.
  EXPECT_EQ(status.error, 0xDD);
}

}  // namespace
}  // namespace purnel
