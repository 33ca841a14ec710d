#include "formats/jef.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <vector>

#include "base/error.h"
#include "formats/exp.h"
#include "formats/thread_match.h"
#include "params/threads/thread_palettes.h"

namespace purnel {

namespace {

constexpr std::size_t color_count_offset = 24, colors_offset = 116;
constexpr std::int32_t most_colors_read = 256;

/// The smallest hoop that holds a design of this size about its middle, in 0.1 mm; 0 when none does.
int hoop_code(int width, int height) {
  if (height <= 499 && width <= 499) return 1;
  if (height <= 1099 && width <= 1259) return 3;
  if (height <= 1999 && width <= 1399) return 2;
  if (height <= 1999 && width <= 1999) return 4;
  return 0;
}

/// The format has no code for a trim: three jumps in a row stand for one. Those that follow it anyway count,
/// and the others are made up.
std::size_t jumps_to_add(std::span<const MachineStitch> after_trim) {
  auto end = std::find_if(after_trim.begin(), after_trim.end(),
                          [](const MachineStitch& s) { return s.kind != MachineStitchKind::Jump; });
  auto jumps = static_cast<std::size_t>(end - after_trim.begin());
  return jumps >= 1 && jumps <= 3 ? 3 - jumps : 0;
}

Bytes stitch_codes(std::span<const MachineStitch> stitches) {
  constexpr unsigned escape = 0x80, color_change_code = 0x01, jump_code = 0x02, end_code = 0x10;
  ByteWriter codes;
  codes.reserve(2 * stitches.size() + 4096);
  auto push = [&](std::initializer_list<unsigned> bytes) {
    for (unsigned byte : bytes) codes.u8(byte & 0xff);
  };
  MachineStitch before;
  for (std::size_t i = 0; i < stitches.size(); ++i) {
    const MachineStitch& stitch = stitches[i];
    auto dx = static_cast<unsigned>(stitch.x - before.x);
    auto dy = static_cast<unsigned>(before.y - stitch.y);
    before = stitch;
    if (stitch.kind == MachineStitchKind::End) break;
    switch (stitch.kind) {
      case MachineStitchKind::Jump:
        push({escape, jump_code, dx, dy});
        break;
      case MachineStitchKind::ColorChange:
        push({escape, color_change_code, dx, dy});
        break;
      case MachineStitchKind::Trim:
        for (std::size_t n = jumps_to_add(stitches.subspan(i + 1)); n > 0; --n)
          push({escape, jump_code, 0, 0});
        break;
      default:
        push({dx, dy});
    }
  }
  push({escape, end_code});
  return codes.take();
}

}  // namespace

Bytes write_jef(std::span<const MachineStitch> stitches, std::span<const Rgb> colors) {
  std::vector<std::size_t> threads = match_threads(colors, janome_thread_table());
  if (threads.empty()) threads.push_back(1);
  Bytes codes = stitch_codes(stitches);
  MachineExtents extents = machine_extents(stitches);
  // Half of an odd size counts as a whole 0.1 mm on both sides, and is no way off the middle.
  int half_width = (extents.width() + 1) / 2;
  int half_height = (extents.height() + 1) / 2;
  int off_x = (extents.min_x + extents.max_x) / 2;
  int off_y = (extents.min_y + extents.max_y) / 2;
  const std::array<int, 4> sides = {half_width - off_x, half_height - off_y, half_width + off_x,
                                    half_height + off_y};

  ByteWriter file;
  auto push = [&](std::int64_t value) { file.u32_le(static_cast<std::uint64_t>(value)); };
  push(static_cast<std::int64_t>(colors_offset + 8 * threads.size()));
  push(20);
  file.text("20260101000000");  // when it was made: always the same, so that equal designs give equal files
  file.fill(2, 0);
  push(std::ssize(threads));
  push(std::ssize(codes) / 2);
  push(hoop_code(extents.width() + 2 * std::abs(off_x), extents.height() + 2 * std::abs(off_y)));
  for (int side : sides) push(side);

  // How much room the design leaves in each of Janome's hoops; −1 in those that are too small.
  constexpr std::pair<int, int> half_hoops[] = {{550, 550}, {250, 250}, {700, 1000}, {700, 1000}};
  for (auto [hoop_x, hoop_y] : half_hoops) {
    std::array<int, 4> rooms = {hoop_x - sides[0], hoop_y - sides[1], hoop_x - sides[2], hoop_y - sides[3]};
    if (std::ranges::min(rooms) < 0) rooms.fill(-1);
    for (int room : rooms) push(room);
  }

  for (std::size_t thread : threads) file.u32_le(thread);
  for (std::size_t i = 0; i < threads.size(); ++i) push(13);
  file.bytes(codes);
  return file.take();
}

MachineDesign read_jef(ByteView bytes) {
  ByteReader header(bytes);
  std::int32_t codes_offset = header.i32_le();
  if (header.ran_out()) throw Error("JEF file is too short");
  if (codes_offset < 0) throw Error("JEF header points before the start of the file");

  std::vector<FileThread> threads;
  header.seek(color_count_offset);
  std::int32_t count = std::min(header.i32_le(), most_colors_read);
  header.seek(colors_offset);
  for (std::int32_t i = 0; i < count; ++i) {
    std::int64_t number = header.i32_le();
    if (header.ran_out()) break;
    std::span<const PaletteThread> table = janome_thread_table();
    threads.push_back({table[static_cast<std::size_t>(std::abs(number)) % table.size()].colour, {}});
  }

  MachineReadState reading;
  std::size_t start = std::min(static_cast<std::size_t>(codes_offset), bytes.size());
  if (!decode_exp_stitches(bytes.subspan(start), ExpDialect::Jef, reading))
    reading.warn(std::string(no_end_mark));
  return reading.finish(threads);
}

}  // namespace purnel
