#pragma once

#include <vector>

#include "delivery/recording/hci_packets.h"

// Which attribute values did a phone and its devices exchange in a Bluetooth recording?

namespace purnel {

/// The operations of the attribute protocol that carry a value, or lead to one.
enum class AttOpcode : std::uint8_t {
  ReadRequest = 0x0A,
  ReadResponse = 0x0B,
  ReadBlobRequest = 0x0C,
  ReadBlobResponse = 0x0D,
  WriteRequest = 0x12,
  PrepareWriteRequest = 0x16,
  ExecuteWriteRequest = 0x18,
  Notification = 0x1B,
  Indication = 0x1D,
  WriteCommand = 0x52,
};

/// A whole value: one that was read in blobs is one Read Response, one written in parts one Write Request.
struct AttOp {
  double time = 0;  // seconds since the recording's first record
  Direction direction = Direction::ToMachine;
  AttOpcode opcode{};
  std::uint16_t handle = 0;
  Bytes value;
};

/// In the order of the recording, btsnoop or PacketLogger; any other file is an `Error`. What is cut or
/// damaged is passed over. Time and memory grow no faster than the file.
std::vector<AttOp> read_capture(ByteView file);

}  // namespace purnel
