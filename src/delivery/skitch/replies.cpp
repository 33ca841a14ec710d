/*
 * Reads the fields of replies at fixed places, and names the states of the machine. Replies with
 * machine info or sewing progress are measured first and give nothing when short, while
 * parse_machine_status gives a result for any length.
 */
#include "delivery/skitch/replies.h"

#include <fmt/format.h>

#include "base/text/unicode.h"
#include "delivery/skitch/codes.h"

namespace purnel {

namespace {

constexpr std::size_t machine_info_size = 52;
constexpr std::size_t sewing_progress_size = 12;

struct NamedState {
  std::uint8_t byte;
  std::string_view name;
};

constexpr NamedState named_states[] = {
    {0x00, "Initial"},       {0x01, "LowerThread"},
    {0x10, "Idle"},          {0x11, "ReadyToSew"},
    {0x12, "ReceivingData"}, {0x20, "WaitingForMaskTrace"},
    {0x21, "MaskTracing"},   {0x22, "MaskTraceComplete"},
    {0x30, "Sewing"},        {0x31, "Complete"},
    {0x32, "Interrupted"},   {0x40, "WaitingForColorChange"},
    {0x41, "Paused"},        {0x42, "Stopped"},
    {0x50, "HoopAvoidance"}, {0x51, "HoopAvoidanceInProgress"},
    {0x60, "RlReceiving"},   {0x61, "RlReceived"},
};

}  // namespace

std::optional<SkitchInfo> parse_machine_info(ByteView reply) {
  // All places read below lie before byte 52, so this one check covers them.
  if (reply.size() < machine_info_size) return std::nullopt;
  auto at = [&](std::size_t place) { return ByteReader(reply.subspan(place)); };
  // With 105 here and 4 in byte 37, the firmware is "1.05.4".
  unsigned hundredths = at(2).u16_be();
  return SkitchInfo{.firmware = fmt::format("{}.{:02}.{}", hundredths / 100, hundredths % 100, reply[37]),
                    .serial = fixed_text(reply, 4, 13),
                    .address = fmt::format("{:02X}", fmt::join(reply.subspan(18, 6), ":")),
                    .info_word = at(26).u16_be(),
                    .area_width = at(31).u16_le(),
                    .area_height = at(33).u16_le(),
                    .model = fixed_text(reply, 41, 52)};
}

// `end` is exclusive, and the caller must make sure that the bytes reach it, as subspan doesn't
// check. The NULs go before the trimming, which would otherwise not get at white space in front of
// them: "AB", two spaces and three NULs give "AB".
std::string fixed_text(ByteView bytes, std::size_t start, std::size_t end) {
  std::string text = repaired_utf8(as_text(bytes.subspan(start, end - start)));
  while (text.ends_with('\0')) text.pop_back();
  return std::string(trim(text));
}

std::string machine_state_text(MachineState state) {
  auto byte = static_cast<std::uint8_t>(state);
  for (const NamedState& named : named_states) {
    if (named.byte == byte) return std::string(named.name);
  }
  // The number is decimal, unlike the table: 0x13 gives "Unknown(19)".
  return fmt::format("Unknown({})", byte);
}

MachineStatus parse_machine_status(ByteView reply) {
  ByteReader reader(reply);
  reader.skip(skitch_code_size);
  MachineStatus status{.state = MachineState{reader.u8()}};
  reader.skip(1);
  // A reply of four bytes ends with the one just skipped and keeps the default error; a fifth byte
  // replaces it.
  if (!reader.at_end()) status.error = reader.u8();
  return status;
}

std::optional<SewingProgress> parse_sewing_progress(ByteView reply) {
  if (reply.size() < sewing_progress_size) return std::nullopt;
  ByteReader reader(reply.subspan(skitch_code_size));
  // Initializers in braces run from left to right, so the stitch takes bytes 2 and 3 before the
  // seconds take 4 and 5.
  return SewingProgress{.stitch = reader.u16_le(), .seconds = reader.i16_le()};
}

}  // namespace purnel
