#include "delivery/recording/l2cap_frames.h"

#include <algorithm>

namespace purnel {

std::optional<L2capFrame> FrameJoiner::add(const HciPacket& packet) {
  ByteReader reader(packet.bytes);
  std::uint16_t header = reader.u16_le();
  reader.skip(2);
  if (reader.ran_out()) return std::nullopt;
  std::pair link(static_cast<std::uint16_t>(header & 0x0FFF), packet.direction);
  bool continues = (header >> 12 & 3) == 1;

  if (!continues) {
    std::uint16_t size = reader.u16_le(), channel = reader.u16_le();
    if (reader.ran_out()) return std::nullopt;
    pending_[link] = {{packet.time, packet.direction, channel, {}}, size};
  }
  auto pending = pending_.find(link);
  if (pending == pending_.end()) return std::nullopt;

  auto& [frame, size] = pending->second;
  ByteView part = reader.bytes(std::min(reader.remaining(), size - frame.payload.size()));
  frame.payload.insert(frame.payload.end(), part.begin(), part.end());
  if (frame.payload.size() < size) return std::nullopt;
  return std::move(pending_.extract(pending).mapped().frame);
}

}  // namespace purnel
