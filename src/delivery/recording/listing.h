#pragma once

#include <span>
#include <string>
#include <vector>

#include "delivery/recording/read_capture.h"
#include "delivery/skitch/codes.h"

// What in a recording did the app and a Skitch say to each other, and how is it shown?

namespace purnel {

struct SkitchMessage {
  double time = 0;
  Direction direction = Direction::ToMachine;
  SkitchCode code{};
  ByteView payload;  // lies in its `AttOp`
};

/// The writes to the Skitch's command handle, and the values that came from any other. A recording doesn't
/// name that handle: it is the one with the most writes that begin with a known code, and the lowest of
/// equals. Empty when there is no such write.
std::vector<SkitchMessage> pair_exchanges(std::span<const AttOp> ops);

/// A line for each message; settings that changed since the reply before stand in brackets. Without `all`,
/// polling and the chunks of uploads are left out, and long payloads are cut.
std::string print_exchanges(std::span<const SkitchMessage> messages, bool all);

/// One operation as it is, without a line break.
std::string raw_line(const AttOp& op);

}  // namespace purnel
