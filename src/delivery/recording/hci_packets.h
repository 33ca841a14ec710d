#pragma once

#include <functional>

#include "base/bytes.h"

// Which data packets does a phone's Bluetooth recording hold? There are two formats.
//
// Android's btsnoop is big-endian. It begins with "btsnoop\0", a version and a datalink (32 bits each), and
// its records are:
//
//    0  length on the air      8  flags: 1 received, 2 a command or an event     16  microseconds (64 bits)
//    4  length in the file    12  packets lost so far                            24  the packet
//
// With datalink 1002 the packet begins with its type, 2 for data; with 1001 the flags tell.
//
// The iPhone's PacketLogger has no header, and either byte order. Its records are:
//
//    0  length of the rest     4  seconds     8  microseconds     12  type: 2 data sent, 3 data received
//   13  the packet

namespace purnel {

enum class Direction : std::uint8_t { ToMachine, FromMachine };

/// An ACL data packet, without its type. Commands and events pass between a phone and its own radio only.
struct HciPacket {
  double time = 0;  // seconds since the recording's first record
  Direction direction = Direction::ToMachine;
  ByteView bytes;
};

/// Visits them in order. A record that is cut or damaged ends the recording; a file of neither format is an
/// `Error`.
void for_each_data_packet(ByteView file, const std::function<void(const HciPacket&)>& visit);

}  // namespace purnel
