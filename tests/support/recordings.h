/*
 * Builds Bluetooth recordings in two file formats from the same list of packets, so that readers
 * of both can be held to the same content. Times are counted from one fixed start, written as
 * microseconds in one format and as seconds with a remainder in the other.
 */
#pragma once

#include <bit>
#include <vector>

#include "base/bytes.h"

// Bluetooth recordings as phones write them.

namespace purnel {

struct RecordedPacket {
  std::uint64_t microseconds = 0;
  bool sent = true;
  Bytes bytes;
  bool is_data = true;  // else a command or an event
};

/// An operation of the attribute protocol in one data packet.
inline Bytes att_packet(ByteView operation) {
  ByteWriter packet;
  packet.u16_le(0x2040);
  // The outer length includes the four bytes of the inner header, length and channel; channel 4 is
  // that of the attribute protocol.
  packet.u16_le(operation.size() + 4);
  packet.u16_le(operation.size());
  packet.u16_le(4);
  packet.bytes(operation);
  return packet.take();
}

inline Bytes btsnoop_file(const std::vector<RecordedPacket>& packets, std::uint32_t datalink = 1002) {
  constexpr std::uint64_t start = 1'700'000'000'000'000;
  // Only this datalink puts a byte with the packet's type before its content, and that byte counts
  // in the length.
  bool typed = datalink == 1002;
  ByteWriter file;
  for (char c : "btsnoop") file.u8(c);  // with its NUL
  file.u32_be(1);
  file.u32_be(datalink);
  for (const RecordedPacket& packet : packets) {
    file.u32_be(0xEEEE);
    file.u32_be(packet.bytes.size() + typed);
    // Bit 0 marks a received packet and bit 1 a command or event, so a received event gives 3.
    file.u32_be((packet.sent ? 0 : 1) + (packet.is_data ? 0 : 2));
    file.u32_be(0);
    file.u32_be((start + packet.microseconds) >> 32);
    file.u32_be(start + packet.microseconds);
    // 2 is data, 1 a command that was sent and 4 an event that came in.
    if (typed) file.u8(packet.is_data ? 2 : packet.sent ? 1 : 4);
    file.bytes(packet.bytes);
  }
  return file.take();
}

inline Bytes packet_logger_file(const std::vector<RecordedPacket>& packets, std::endian order) {
  ByteWriter file;
  auto number = [&](std::uint64_t value) {
    order == std::endian::big ? file.u32_be(value) : file.u32_le(value);
  };
  for (const RecordedPacket& packet : packets) {
    // The length leaves itself out but counts eight bytes of time and one of type, hence the 9.
    number(packet.bytes.size() + 9);
    number(1'700'000'000 + packet.microseconds / 1'000'000);
    number(packet.microseconds % 1'000'000);
    // A sent command gives 0, an event 1, sent data 2 and received data 3.
    file.u8((packet.is_data ? 2 : 0) + !packet.sent);
    file.bytes(packet.bytes);
  }
  return file.take();
}

}  // namespace purnel
