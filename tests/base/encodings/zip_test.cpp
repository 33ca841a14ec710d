/*
 * Zips two files and compares the headers with the expected bytes, finding each part by adding up
 * sizes.
 */
#include "base/encodings/zip.h"

#include <gtest/gtest.h>

#include "support/hex.h"

namespace purnel {
namespace {

TEST(Zip, PacksWhatGetsSmallerAndDatesIt) {
  using namespace std::chrono;
  std::vector<OutputFile> files{{"a.txt", Bytes(50, 'a')}, {"é.PNG", Bytes(50, 'a')}};
  Bytes zip = zip_bytes(files, sys_days{2024y / 5 / 17} + 13h + 45min + 31s);
  // 2024-05-17 is (44, 5, 17) and 13:45:30 is (13, 45, 15) in bits.
  EXPECT_EQ(hex(ByteView(zip).first(14)), "50 4B 03 04 14 00 00 00 08 00 AF 6D B1 58");
  // Header, name and packed data; one byte of the size is enough, as it is below 50.
  std::size_t second = 30 + 5 + zip[18];
  EXPECT_LT(zip[18], 50);
  // The `08` in the flags marks a UTF-8 name, and method 0 means that the PNG is stored unpacked.
  EXPECT_EQ(hex(ByteView(zip).subspan(second, 10)), "50 4B 03 04 14 00 00 08 00 00");
  std::size_t directory = second + 30 + 6 + 50;
  EXPECT_EQ(hex(ByteView(zip).subspan(directory, 6)), "50 4B 01 02 14 03");  // made on Unix
  EXPECT_EQ(hex(ByteView(zip).subspan(directory + 38, 4)), "00 00 A4 81");
  EXPECT_EQ(zip[directory + 46 + 5 + 42], second);
  EXPECT_EQ(hex(ByteView(zip).last(22)).substr(0, 36), "50 4B 05 06 00 00 00 00 02 00 02 00 ");
  EXPECT_EQ(zip[zip.size() - 6], directory);
}

}  // namespace
}  // namespace purnel
