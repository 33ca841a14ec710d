#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "base/bytes.h"

// What do the Skitch and its app say to each other?
//
// Every message, in either direction, is one Bluetooth attribute value: a big-endian code of two bytes, then
// a payload that may be empty. payloads.h has what is sent with an upload, replies.h what comes back.

namespace purnel {

/// The codes that Purnel sends. A recording may hold any other value.
enum class SkitchCode : std::uint16_t {
  MachineInfo = 0x0000,
  MachineState = 0x0001,
  MaskTrace = 0x0704,
  LayoutSend = 0x0705,
  PatternSewingInfo = 0x0707,
  EmbSewingDataDelete = 0x0708,
  EmbUuidSend = 0x070A,
  StartSewing = 0x070E,
  MachineSettingInfo = 0x0C02,
  SendDataInfo = 0x1200,
  SendData = 0x1201,
};

constexpr std::size_t skitch_code_size = 2;

/// As "MACHINE_INFO"; none for a code that isn't known.
std::optional<std::string_view> command_name(SkitchCode code);

Bytes skitch_message(SkitchCode code, ByteView payload);

/// The code that a message begins with; none when it is too short to have one.
std::optional<SkitchCode> message_code(ByteView message);

}  // namespace purnel
