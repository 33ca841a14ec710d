/*
 * Builds Bluetooth captures in memory, as btsnoop and as PacketLogger files, and checks the ATT
 * operations that read_capture finds in them. The tests compare the operations as lines of text,
 * in the order they were returned. One set of mixed fragments, written in four file forms, is used
 * three times: whole, cut short at many sizes, and with random bytes overwritten.
 */
#include "delivery/recording/read_capture.h"

#include <gtest/gtest.h>

#include <random>

#include "base/error.h"
#include "delivery/recording/listing.h"
#include "support/hex.h"
#include "support/recordings.h"

namespace purnel {
namespace {

std::string listed(ByteView file) {
  std::string text;
  for (const AttOp& op : read_capture(file)) text += raw_line(op) + "\n";
  return text;
}

// The packet's time is in microseconds, and `true` marks the direction to the machine.
RecordedPacket sent(std::uint64_t second, std::string_view operation) {
  return {second * 1'000'000, true, att_packet(from_hex(operation))};
}

RecordedPacket received(std::uint64_t second, std::string_view operation) {
  return {second * 1'000'000, false, att_packet(from_hex(operation))};
}

/// Fragments of two connections and both directions, mixed, among things to pass over.
std::vector<Bytes> fragmented_recordings() {
  // Bytes are low first: 4020 begins a frame on connection 0x40, 4010 continues one there, and
  // 4100 and 4110 do so on 0x41. Then come the frame's length and channel 4, which is ATT. A
  // announces 6 bytes and gets 12 0E, 00 01 and 02 03: opcode 0x12, handle 0x000E, value 01 02 03,
  // so the EE is beyond its end. A's beginning also replaces the unfinished frame before it.
  std::vector<RecordedPacket> packets = {
      {0, false, att_packet(from_hex("12 0100 EE")), false},           // an event that looks like data
      {100'000, true, from_hex("4010 0000 EE")},                       // continues nothing
      {200'000, true, from_hex("4020 0000 0900 0400 12 0100")},        // is never finished
      {1'500'000, true, from_hex("4020 0000 0600 0400 12 0E")},        // A
      {1'600'000, true, from_hex("4100 0000 0400 0400 52 0F00")},      // B, on another connection
      {1'700'000, false, from_hex("4020 0000 0400 0400 1B 1000")},     // C, the other way
      {1'750'000, true, from_hex("4020 0000 0600 04")},                // too short to begin a frame
      {1'800'000, true, from_hex("4010 0000 00 01")},                  // A
      {1'900'000, true, from_hex("4110 0000 0B")},                     // B
      {2'000'000, true, from_hex("4010 0000 02 03 EE")},               // A, and a byte too many
      {2'100'000, false, from_hex("4010 0000 0C")},                    // C
      {2'200'000, true, from_hex("4020 0000 0400 0500 12 0100 EE")}};  // another channel
  return {btsnoop_file(packets, 1001), btsnoop_file(packets, 1002),
          packet_logger_file(packets, std::endian::big), packet_logger_file(packets, std::endian::little)};
}

TEST(ReadCapture, JoinsFragmentsInEveryFormat) {
  for (const Bytes& file : fragmented_recordings()) {
    // An operation has the time of its first fragment but its place by the last: B began after A
    // but was complete at 1.9 seconds, before A at 2.0.
    EXPECT_EQ(listed(file),
              "    1.600  ToMachine op 0x52 handle 0x000f  0b\n"
              "    1.500  ToMachine op 0x12 handle 0x000e  01 02 03\n"
              "    1.700  FromMachine op 0x1b handle 0x0010  0c\n");
  }
}

TEST(ReadCapture, JoinsLongReadsAndWrites) {
  // The read of handle 0x10 gathers 01, 02 and 03 and keeps the time of its first part,
  // undisturbed by the notice from 0x11 or by an answer code sent the wrong way. Answers without a
  // whole request before them are dropped. The prepared writes 01 02 and, at offset 2, 03 become
  // one write when 18 01 executes them; the second 18 01 finds nothing waiting.
  EXPECT_EQ(listed(btsnoop_file({received(0, "0B EE"), received(0, "0D EE"), sent(1, "0A 1000"),
                                 received(2, "0B 01"), received(3, "1D 1100"), sent(4, "0C 1000 0100"),
                                 received(5, "0D 02"), sent(5, "0D EE"), received(6, "0D 03"),
                                 sent(7, "0A 10"), received(7, "0B EE"), sent(7, "52 01"),
                                 sent(8, "16 1200 0000 0102"), sent(8, "16 1200 02"),
                                 sent(9, "16 1200 0200 03"), sent(10, "18 01"), sent(11, "18 01")})),
            "    2.000  FromMachine op 0x0b handle 0x0010  01 02 03\n"
            "    3.000  FromMachine op 0x1d handle 0x0011  \n"
            "    8.000  ToMachine op 0x12 handle 0x0012  01 02 03\n");
}

TEST(ReadCapture, RefusesOtherFiles) {
  Bytes header = btsnoop_file({});
  EXPECT_EQ(listed(header), "");
  // A PacketLogger length counts 8 bytes of time and 1 of type, so 8 is too small, and 10 promises
  // one byte more than the 9 that follow. An empty file has no btsnoop mark and is judged as
  // PacketLogger.
  for (const auto& [file, message] : std::vector<std::pair<Bytes, std::string>>{
           {{}, "not a PacketLogger file"},
           {from_hex("00000008 0000000000000000 02 00"), "not a PacketLogger file"},
           {from_hex("0000000A 0000000000000000 02"), "not a PacketLogger file"},
           {{header.begin(), header.end() - 1}, "btsnoop file is too short"},
           {btsnoop_file({}, 1000), "btsnoop datalink 1000 isn't HCI"}}) {
    try {
      read_capture(file);
      ADD_FAILURE() << message;
    } catch (const Error& error) {
      EXPECT_EQ(error.message(), message);
    }
  }
}

TEST(ReadCapture, KeepsWhatComesBeforeACut) {
  for (const Bytes& file : fragmented_recordings()) {
    std::string whole = listed(file);
    // A shorter cut could end inside the file's header or first record, and such a file may be
    // refused instead of read.
    for (std::size_t size = 25; size < file.size(); ++size) {
      EXPECT_TRUE(whole.starts_with(listed(ByteView(file).first(size)))) << size;
    }
    // The last record loses a byte, but it belongs to another channel, so no operation is missing.
    EXPECT_EQ(listed(ByteView(file).first(file.size() - 1)), whole);
  }
}

TEST(ReadCapture, FindsNoMoreInADamagedFileThanItHolds) {
  std::mt19937 random(1);
  for (const Bytes& file : fragmented_recordings()) {
    for (int round = 0; round < 500; ++round) {
      Bytes damaged = file;
      // The first 16 bytes stay as they are: the btsnoop header, or the first PacketLogger
      // record's length, by which the file is recognised.
      for (int i = 0; i < 4; ++i)
        damaged[16 + random() % (file.size() - 16)] = static_cast<std::uint8_t>(random());
      std::size_t size = 0;
      for (const AttOp& op : read_capture(damaged)) size += op.value.size();
      // A damaged length must not make the reader return bytes twice or from beyond the file.
      EXPECT_LT(size, file.size());
    }
  }
}

}  // namespace
}  // namespace purnel
