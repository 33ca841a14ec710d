#include "formats/exp.h"

#include <fmt/format.h>

#include "formats/inf.h"

namespace purnel {

namespace {

// After 0x80, which can't begin a stitch.
constexpr std::uint8_t escape = 0x80;
constexpr std::uint8_t color_change_code = 0x01, jef_jump_code = 0x02, jump_code = 0x04, end_code = 0x10,
                       trim_code = 0x80;

}  // namespace

Bytes write_exp(std::span<const MachineStitch> stitches) {
  ByteWriter file;
  file.reserve(2 * stitches.size() + 4096);
  auto push = [&](std::initializer_list<int> bytes) {
    for (int byte : bytes) file.u8(static_cast<std::uint8_t>(byte));
  };
  MachineStitch before;
  for (const MachineStitch& stitch : stitches) {
    int dx = stitch.x - before.x;
    int dy = before.y - stitch.y;
    before = stitch;
    switch (stitch.kind) {
      case MachineStitchKind::Stitch:
        push({dx, dy});
        break;
      case MachineStitchKind::Jump:
        push({escape, jump_code, dx, dy});
        break;
      case MachineStitchKind::Trim:
        push({escape, trim_code, 0x07, 0x00});
        break;
      case MachineStitchKind::ColorChange:
        push({escape, color_change_code, 0, 0});
        break;
      case MachineStitchKind::End:
        return file.take();
    }
  }
  return file.take();
}

bool decode_exp_stitches(ByteView bytes, ExpDialect dialect, MachineReadState& reading) {
  auto move_at = [&](std::size_t at) {
    return Point{static_cast<double>(static_cast<std::int8_t>(bytes[at])),
                 static_cast<double>(-static_cast<std::int8_t>(bytes[at + 1]))};
  };
  std::size_t at = 0;
  while (bytes.size() - at >= 2) {
    if (bytes[at] != escape) {
      reading.hole(move_at(at));
      at += 2;
      continue;
    }
    std::uint8_t code = bytes[at + 1];
    if (code == end_code) return true;
    if (bytes.size() - at < 4) break;
    Point move = move_at(at + 2);
    if (code == color_change_code) {
      reading.change_thread();
      if (move != Point{}) reading.jump(move);
    } else if (code == jef_jump_code && dialect == ExpDialect::Exp) {
      reading.hole(move);
    } else if (code == jump_code || code == jef_jump_code) {
      reading.jump(move);
    } else if (code == trim_code) {
      reading.trim();
    } else {
      reading.warn(fmt::format(
          "It has a code Purnel doesn't know (0x{:02X}, {} bytes in): what follows it was left out.", code,
          at));
      break;
    }
    at += 4;
  }
  return false;
}

MachineDesign read_exp(ByteView bytes, ByteView inf) {
  MachineReadState reading;
  decode_exp_stitches(bytes, ExpDialect::Exp, reading);
  std::vector<FileThread> threads;
  for (Rgb color : read_own_inf(inf).value_or(std::vector<Rgb>{})) threads.push_back({color, {}});
  if (threads.size() != reading.threads_used()) threads.clear();
  return reading.finish(threads);
}

}  // namespace purnel
