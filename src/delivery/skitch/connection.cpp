/*
 * Carries requests to a connected machine and fetches the replies. skitch_request writes, waits,
 * reads and refuses a reply without content; the request_ functions then parse what it gives or,
 * for the settings, strip the code. skitch_send_only does without that check, and
 * skitch_write_only without the reply. Calls must not overlap, since all replies are read from the
 * same characteristic.
 */
#include "delivery/skitch/connection.h"

#include <fmt/core.h>

namespace purnel {

namespace {

/// The machine needs this long to put its reply in place.
constexpr std::chrono::milliseconds reply_pause(50);

/// And this long to take in a message that has none.
constexpr std::chrono::milliseconds chunk_pause(10);

Bytes exchange(const SkitchConnection& skitch, SkitchCode code, ByteView payload, Instant deadline) {
  skitch.central.write(skitch.command, skitch_message(code, payload), deadline);
  // Read any sooner, the characteristic might not hold the reply to this request yet.
  skitch.central.sleep(reply_pause);
  return skitch.central.read(skitch.reply, deadline);
}

Error short_info_error(std::size_t length) {
  return Error(fmt::format("short MACHINE_INFO reply ({} bytes)", length));
}

}  // namespace

Bytes skitch_request(const SkitchConnection& skitch, SkitchCode code, ByteView payload, Instant deadline) {
  Bytes reply = exchange(skitch, code, payload, deadline);
  if (reply.size() <= skitch_code_size) throw Error(no_reply_message);
  return reply;
}

void skitch_send_only(const SkitchConnection& skitch, SkitchCode code, ByteView payload) {
  // Going through exchange keeps the longer pause and the read, though nothing is made of the
  // reply.
  exchange(skitch, code, payload, no_deadline);
}

void skitch_write_only(const SkitchConnection& skitch, SkitchCode code, ByteView payload) {
  skitch.central.write(skitch.command, skitch_message(code, payload), no_deadline);
  skitch.central.sleep(chunk_pause);
}

SkitchInfo request_machine_info(const SkitchConnection& skitch) {
  Bytes reply = skitch_request(skitch, SkitchCode::MachineInfo);
  std::optional<SkitchInfo> info = parse_machine_info(reply);
  // A reply of 20 bytes passes skitch_request, which needs only three, and fails here.
  if (!info) throw short_info_error(reply.size());
  return *info;
}

MachineStatus request_machine_state(const SkitchConnection& skitch, Instant deadline) {
  return parse_machine_status(skitch_request(skitch, SkitchCode::MachineState, {}, deadline));
}

SewingProgress request_sewing_progress(const SkitchConnection& skitch) {
  auto progress = parse_sewing_progress(skitch_request(skitch, SkitchCode::PatternSewingInfo));
  if (!progress) throw Error("short progress reply");
  return *progress;
}

Bytes request_machine_settings(const SkitchConnection& skitch) {
  Bytes reply = skitch_request(skitch, SkitchCode::MachineSettingInfo);
  // skitch_request has made sure of more than the two code bytes, so the result is never empty.
  return {reply.begin() + skitch_code_size, reply.end()};
}

}  // namespace purnel
