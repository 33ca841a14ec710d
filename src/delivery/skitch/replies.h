#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "base/bytes.h"

// What do the Skitch's replies mean? Places count from the start of the reply, whose two code bytes are not
// checked. Numbers are little-endian unless it says otherwise.

namespace purnel {

/// The reply to MACHINE_INFO, of 52 bytes or more.
struct SkitchInfo {
  std::string firmware;           // 2: hundredths, big-endian; 37: the last number
  std::string serial;             // 4: 9 bytes
  std::string address;            // 18: 6 bytes
  std::uint16_t info_word = 0;    // 26: big-endian; its meaning isn't known
  std::uint16_t area_width = 0;   // 31: in 0.1 mm
  std::uint16_t area_height = 0;  // 33
  std::string model;              // 41: 11 bytes
};

/// None when the reply is too short.
std::optional<SkitchInfo> parse_machine_info(ByteView reply);

/// The text in a field that is filled up with NULs, without white space around it. It is UTF-8 in any case.
std::string fixed_text(ByteView bytes, std::size_t start, std::size_t end);

/// What the machine is doing: any byte, of which `machine_state_text` knows some.
enum class MachineState : std::uint8_t {};

/// As "ReadyToSew" or "Unknown(19)".
std::string machine_state_text(MachineState state);

/// The reply to MACHINE_STATE.
struct MachineStatus {
  MachineState state{};       // 2
  std::uint8_t error = 0xDD;  // 4: a short reply leaves it at this value
};

MachineStatus parse_machine_status(ByteView reply);

/// The reply to PATTERN_SEWING_INFO, of 12 bytes or more.
struct SewingProgress {
  std::uint16_t stitch = 0;  // 2
  std::int16_t seconds = 0;  // 4
};

/// None when the reply is too short.
std::optional<SewingProgress> parse_sewing_progress(ByteView reply);

}  // namespace purnel
