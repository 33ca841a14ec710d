#include "formats/brother/pes.h"

#include <gtest/gtest.h>

#include "base/error.h"
#include "formats/brother/pec.h"
#include "formats/tiny_design.h"
#include "support/hex.h"

namespace purnel {
namespace {

TEST(Pes, WritesSegmentsAndThenThePecBlock) {
  Bytes file = write_pes("Rose", tiny_design, tiny_colors);
  const std::string expected =
      "23 50 45 53 30 30 30 31 B4 00 00 00 01 00 01 00 01 00 "
      "FF FF 00 00 07 00 43 45 6D 62 4F 6E 65 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 "
      "00 00 80 3F 00 00 00 00 00 00 00 00 00 00 80 3F 00 80 6D 44 00 20 7F 44 "
      "01 00 00 00 00 00 64 00 29 00 00 00 00 00 00 00 00 00 04 00 "
      "FF FF 00 00 07 00 43 53 65 77 53 65 67 "
      "01 00 05 00 02 00 14 00 EB FF 00 00 F5 FF "  // the jump from (0, 0)
      "03 80 00 00 05 00 02 00 00 00 F5 FF 1E 00 D7 FF "
      "03 80 01 00 14 00 02 00 1E 00 D7 FF 64 00 D7 FF "
      "03 80 00 00 14 00 02 00 64 00 D7 FF 64 00 00 00 "
      "02 00 00 00 05 00 02 00 14 00 00 00 00 00";
  std::size_t pec = from_hex(expected).size();
  EXPECT_EQ(hex(ByteView(file).first(pec)), expected);
  Bytes pec_file = write_pec("Rose", tiny_design, tiny_colors);
  EXPECT_EQ(hex(ByteView(file).subspan(pec)), hex(ByteView(pec_file).subspan(8)));

  EXPECT_EQ(hex(ByteView(write_pes("", {}, {})).first(22)),
            "23 50 45 53 30 30 30 31 16 00 00 00 01 00 01 00 00 00 00 00 00 00");
}

TEST(Pes, SplitsStretchesThatAreTooLongToCount) {
  std::vector<MachineStitch> stitches(70000);
  for (std::size_t i = 0; i < stitches.size(); ++i) stitches[i].x = static_cast<std::int16_t>(i % 2);
  Bytes file = write_pes("", stitches, tiny_colors);
  EXPECT_EQ(hex(ByteView(file).subspan(89, 2)), "02 00");
  EXPECT_EQ(hex(ByteView(file).subspan(104, 6)), "00 00 05 00 FF FF");
  EXPECT_EQ(hex(ByteView(file).subspan(104 + 6 + 4 * 65535, 8)), "03 80 00 00 05 00 71 11");
}

/// A header of version 6 with two threads, then a PEC block.
Bytes with_threads(std::string_view records, std::uint8_t count = 2) {
  ByteWriter file;
  file.text("#PES0060");
  file.u32_le(0);
  file.fill(4, 0);
  for (const char* text : {"name", "", "", "", ""}) {
    file.u8(std::string_view(text).size());
    file.text(text);
  }
  file.fill(36, 0xaa);
  file.u8(3);
  file.text("xyz");
  file.fill(24, 0xaa);
  file.fill(6, 0);
  file.u16_le(count);
  file.text(records);
  file.put_u32_le(8, file.size());
  file.bytes(ByteView(write_pec("", tiny_design, tiny_colors)).subspan(8));
  return file.take();
}

TEST(Pes, NewerVersionsNameTheirThreads) {
  std::string records(
      "\x03"
      "800"
      "\x01\x02\x03"
      "....."
      "\x04"
      "Rose"
      "\x07"
      "Brother"
      "\x09"
      "Polyester",
      35);
  records += std::string(
      "\x00"
      "\x04\x05\x06"
      "....."
      "\x00\x00\x00",
      12);
  MachineDesign design = read_pes(with_threads(records));
  ASSERT_EQ(design.blocks.size(), 2U);
  EXPECT_EQ(hex_text(design.blocks[0].color) + hex_text(design.blocks[1].color), "#010203#040506");
  EXPECT_EQ(design.blocks[0].thread, (MachineThread{"Brother Polyester", "800", "Rose"}));
  EXPECT_EQ(design.blocks[1].thread, std::nullopt);

  // A list that runs past the end of the file counts for nothing.
  design = read_pes(with_threads(records, 200));
  EXPECT_EQ(hex_text(design.blocks.at(0).color), "#ed171f");
}

TEST(Pes, SaysWhatIsWrongWithAHeader) {
  const std::pair<const char*, const char*> cases[] = {
      {"#PEC0001    ", "not a PES file"},
      {"#PES", "PES header is truncated"},
      {"#PES0001\xff\xff\xff\xff", "PES header points before the start of the file"},
      {"#PES0001\xff\xff\xff\x7f", "PEC header is truncated"}};
  for (auto [bytes, message] : cases) {
    try {
      read_pes(as_bytes(bytes));
      ADD_FAILURE() << message;
    } catch (const Error& error) {
      EXPECT_EQ(error.message(), message);
    }
  }
}

TEST(Pes, TheTableBehindThePicturesDecidesTheColours) {
  std::string records;
  for (char shade : {'\x11', '\x22', '\x33'}) records += '\0' + std::string(3, shade) + std::string(8, '\0');
  auto colours = [&](std::uint8_t first, std::uint8_t second) {
    ByteWriter file;
    file.bytes(with_threads(records, 3));
    file.u8(1);
    file.fill(127 + 2 * 144, 0x20);
    file.fill(3, first);
    file.fill(3, second);
    MachineDesign design = read_pes(file.take());
    return hex_text(design.blocks.at(0).color) + hex_text(design.blocks.at(1).color);
  };
  EXPECT_EQ(colours(0x33, 0x11), "#333333#111111");
  EXPECT_EQ(colours(0x33, 0x44), "#111111#222222") << "a colour that the header doesn't list";
}

}  // namespace
}  // namespace purnel
