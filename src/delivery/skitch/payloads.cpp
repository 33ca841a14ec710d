/*
 * Builds the byte blocks that go with an upload: the announcement, the chunks, the placing of the
 * design and its id. Each function works by itself, and no result has a message code;
 * skitch_message adds that.
 */
#include "delivery/skitch/payloads.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <random>

#include "base/numbers.h"

namespace purnel {

namespace {

constexpr std::size_t chunk_size = 500;

/// From the middle of the 70 mm hoop to its edge.
constexpr double small_hoop_reach = 350;

std::uint64_t byte_sum(ByteView bytes) {
  return std::accumulate(bytes.begin(), bytes.end(), std::uint64_t{0});
}

}  // namespace

DataInfo data_info(ByteView data) {
  ByteWriter info;
  info.u8(3);
  info.u32_le(data.size());
  info.u16_le(byte_sum(data));
  return info.take();
}

std::vector<DataChunk> split_chunks(ByteView data) {
  std::vector<DataChunk> chunks;
  // 1200 bytes give chunks at offsets 0, 500 and 1000, with 500, 500 and 200 bytes of data; empty
  // data gives none.
  for (std::size_t offset = 0; offset < data.size(); offset += chunk_size) {
    ByteView part = data.subspan(offset, std::min(chunk_size, data.size() - offset));
    ByteWriter chunk;
    chunk.u32_le(offset);
    chunk.bytes(part);
    // The sum covers the data of this chunk, not the offset before it.
    chunk.u8(byte_sum(part));
    chunks.push_back(chunk.take());
  }
  return chunks;
}

DesignExtents design_extents(const MachineExtents& box) {
  double middle_x = (static_cast<double>(box.min_x) + box.max_x) / 2;
  double middle_y = (static_cast<double>(box.min_y) + box.max_y) / 2;
  // Halves round away from zero: x from -100 to 301 has its middle at 100.5, is shifted by -101
  // and then reaches from -201 to 200.
  double shift_x = std::round(-middle_x), shift_y = std::round(-middle_y);
  double left = box.min_x + shift_x, right = box.max_x + shift_x;
  double top = box.min_y + shift_y, bottom = box.max_y + shift_y;
  // An edge at exactly 350 still counts as inside.
  bool outside = std::max({-left, right, -top, bottom}) > small_hoop_reach;

  ByteWriter layout;
  auto put = [&](std::initializer_list<double> values) {
    // Negative numbers go out in two's complement: -201 becomes the bytes 37 FF.
    for (double value : values)
      layout.u16_le(static_cast<std::uint16_t>(to_count<std::int16_t>(std::round(value))));
  };
  put({shift_x, shift_y, 100, 100, 0});
  layout.u8(0);
  layout.u8(outside);
  put({left, top, right, bottom, middle_x + shift_x, middle_y + shift_y});
  return layout.take();
}

Bytes new_pattern_uuid() {
  std::random_device source;
  Bytes uuid(16);
  for (std::uint8_t& byte : uuid) byte = static_cast<std::uint8_t>(source());
  uuid[6] = 0x40 | (uuid[6] & 0x0F);  // the version
  uuid[8] = 0x80 | (uuid[8] & 0x3F);  // the variant
  return uuid;
}

}  // namespace purnel
