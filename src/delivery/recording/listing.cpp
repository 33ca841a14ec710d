/*
 * Turns the attribute operations of a recording into the messages of one Skitch, and those into
 * text. pair_exchanges goes through the operations twice, first to find the command handle and
 * then to pick the messages, so a value that came before the first command is kept too. The
 * messages only view the bytes of the operations, which must therefore outlive them. raw_line
 * stands apart and shows a single operation without looking for a code in it.
 */
#include "delivery/recording/listing.h"

#include <fmt/core.h>

#include <algorithm>
#include <map>
#include <optional>

#include "delivery/skitch/hex_dump.h"

namespace purnel {

namespace {

constexpr std::size_t most_bytes_shown = 64;

bool is_write(const AttOp& op) {
  return op.opcode == AttOpcode::WriteRequest || op.opcode == AttOpcode::WriteCommand;
}

bool is_answer(const AttOp& op) {
  return op.opcode == AttOpcode::ReadResponse || op.opcode == AttOpcode::Notification ||
         op.opcode == AttOpcode::Indication;
}

std::optional<std::uint16_t> find_command_handle(std::span<const AttOp> ops) {
  std::map<std::uint16_t, std::size_t> commands;
  for (const AttOp& op : ops) {
    if (op.direction != Direction::ToMachine || !is_write(op)) continue;
    std::optional<SkitchCode> code = message_code(op.value);
    // Only writes that begin with a known code count here; once the handle is chosen, unknown
    // codes written to it are listed as well.
    if (code && command_name(*code)) ++commands[op.handle];
  }
  if (commands.empty()) return std::nullopt;
  // max_element gives the first of equal counts, and the map ascends by handle: with three writes
  // each to 0x0010 and 0x0020, 0x0010 wins.
  return std::ranges::max_element(commands, {}, [](const auto& counted) { return counted.second; })->first;
}

/// What comes by the hundred, and hides the rest.
bool is_routine(SkitchCode code) {
  return code == SkitchCode::MachineState || code == SkitchCode::PatternSewingInfo ||
         code == SkitchCode::SendData;
}

std::string code_text(SkitchCode code) {
  if (std::optional<std::string_view> name = command_name(code)) return std::string(*name);
  return fmt::format("0x{:04x}", static_cast<unsigned>(code));
}

std::string payload_text(ByteView payload, std::span<const std::size_t> changed, bool all) {
  if (all || payload.size() <= most_bytes_shown) return hex_dump(payload, changed);
  // A payload of 65 bytes shows 64 and its full length. Changed positions beyond the cut are never
  // reached.
  return fmt::format("{} … ({} bytes)", hex_dump(payload.first(most_bytes_shown), changed), payload.size());
}

}  // namespace

std::vector<SkitchMessage> pair_exchanges(std::span<const AttOp> ops) {
  std::vector<SkitchMessage> messages;
  std::optional<std::uint16_t> command_handle = find_command_handle(ops);
  if (!command_handle) return messages;
  for (const AttOp& op : ops) {
    std::optional<SkitchCode> code = message_code(op.value);
    if (!code || !(op.handle == *command_handle ? is_write(op) : is_answer(op))) continue;
    // The payload can't start past the end, as message_code gives a code only for two bytes or
    // more.
    messages.push_back({op.time, op.direction, *code, ByteView(op.value).subspan(skitch_code_size)});
  }
  return messages;
}

std::string print_exchanges(std::span<const SkitchMessage> messages, bool all) {
  std::string text;
  std::optional<ByteView> settings;
  for (const SkitchMessage& message : messages) {
    if (!all && is_routine(message.code)) continue;
    bool is_reply = message.direction == Direction::FromMachine;
    std::vector<std::size_t> changed;
    if (is_reply && message.code == SkitchCode::MachineSettingInfo) {
      // The first reply has nothing to be compared with and gets no brackets. Settings aren't
      // routine, so the reply before is the same with or without `all`.
      if (settings) changed = byte_diff(*settings, message.payload);
      settings = message.payload;
    }
    text += fmt::format("{:9.3f}  {} {:<24} {}\n", message.time, is_reply ? "<-" : "->",
                        code_text(message.code), payload_text(message.payload, changed, all));
  }
  return text;
}

std::string raw_line(const AttOp& op) {
  return fmt::format("{:9.3f}  {} op 0x{:02x} handle 0x{:04x}  {}", op.time,
                     op.direction == Direction::ToMachine ? "ToMachine" : "FromMachine",
                     static_cast<unsigned>(op.opcode), op.handle, hex_dump(op.value));
}

}  // namespace purnel
