#pragma once

#include <map>
#include <optional>

#include "delivery/recording/hci_packets.h"

namespace purnel {

struct L2capFrame {
  double time = 0;  // of its first fragment
  Direction direction = Direction::ToMachine;
  std::uint16_t channel = 0;
  Bytes payload;
};

/// Which frames do the data packets make, once their fragments are joined?
///
/// A packet has 4 bytes of header: the connection in the low 12 bits, above it two that are 01 when it
/// continues a frame, and a length. A frame begins with its payload's length and its channel. All are
/// little-endian. Each direction of each connection has one frame under way; what never completes one is
/// dropped.
class FrameJoiner {
 public:
  /// Gives the frame that this packet completes.
  std::optional<L2capFrame> add(const HciPacket& packet);

 private:
  struct PendingFrame {
    L2capFrame frame;
    std::size_t size = 0;  // that the payload will have
  };

  std::map<std::pair<std::uint16_t, Direction>, PendingFrame> pending_;
};

}  // namespace purnel
