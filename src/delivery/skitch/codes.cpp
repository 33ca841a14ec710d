/*
 * Joins a code and a payload into a message, reads the code back from one, and finds the name of a
 * code. skitch_message and message_code must agree on the byte order, which is big-endian.
 */
#include "delivery/skitch/codes.h"

#include <algorithm>

namespace purnel {

namespace {

struct NamedCode {
  SkitchCode code;
  std::string_view name;
};

// Codes without an enumerator stand here as numbers, which the enum's fixed 16-bit type allows.
// Whatever is listed also counts as known when the command handle of a recording is chosen, so a
// new row can change that choice.
constexpr NamedCode named_codes[] = {
    {SkitchCode::MachineInfo, "MACHINE_INFO"},
    {SkitchCode::MachineState, "MACHINE_STATE"},
    {SkitchCode{0x0100}, "SERVICE_COUNT"},
    {SkitchCode{0x0103}, "REGULAR_INSPECTION"},
    {SkitchCode{0x0702}, "PATTERN_UUID_REQUEST"},
    {SkitchCode::MaskTrace, "MASK_TRACE"},
    {SkitchCode::LayoutSend, "LAYOUT_SEND"},
    {SkitchCode{0x0706}, "EMB_SEWING_INFO_REQUEST"},
    {SkitchCode::PatternSewingInfo, "PATTERN_SEWING_INFO"},
    {SkitchCode::EmbSewingDataDelete, "EMB_SEWING_DATA_DELETE"},
    {SkitchCode{0x0709}, "NEEDLE_MODE_INSTRUCTIONS"},
    {SkitchCode::EmbUuidSend, "EMB_UUID_SEND"},
    {SkitchCode{0x070B}, "RESUME_FLAG_REQUEST"},
    {SkitchCode{0x070C}, "RESUME"},
    {SkitchCode::StartSewing, "START_SEWING"},
    {SkitchCode{0x070F}, "HOOP_AVOIDANCE"},
    {SkitchCode{0x0710}, "MASK_TRACE_1"},
    {SkitchCode{0x0800}, "EMB_ORG_POINT"},
    {SkitchCode{0x0B00}, "FIRM_UPDATE_START"},
    {SkitchCode{0x0C00}, "SET_SETTING_REST"},
    {SkitchCode{0x0C01}, "SET_SETTING_SEND"},
    {SkitchCode::MachineSettingInfo, "MACHINE_SETTING_INFO"},
    {SkitchCode::SendDataInfo, "SEND_DATA_INFO"},
    {SkitchCode::SendData, "SEND_DATA"},
    {SkitchCode{0x1300}, "CLEAR_ERROR"},
    {SkitchCode{0x1301}, "ERROR_LOG_REPLY"},
};

}  // namespace

std::optional<std::string_view> command_name(SkitchCode code) {
  auto named = std::ranges::find(named_codes, code, &NamedCode::code);
  if (named == std::end(named_codes)) return std::nullopt;
  // The view points at a string literal, so it stays valid after the call.
  return named->name;
}

Bytes skitch_message(SkitchCode code, ByteView payload) {
  ByteWriter message;
  message.u16_be(static_cast<std::uint16_t>(code));
  message.bytes(payload);
  return message.take();
}

std::optional<SkitchCode> message_code(ByteView message) {
  // Two bytes are enough: 07 0E is StartSewing with an empty payload, while 07 alone has no code.
  if (message.size() < skitch_code_size) return std::nullopt;
  return SkitchCode{ByteReader(message).u16_be()};
}

}  // namespace purnel
