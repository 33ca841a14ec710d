#include <algorithm>
#include <array>
#include <cmath>

#include "formats/vp3/vp3.h"

namespace purnel {

namespace {

/// Four bytes for the length of what follows them, filled in when that is complete.
class LengthField {
 public:
  explicit LengthField(ByteWriter& file) : file_(file), at_(file.size()) { file.u32_be(0); }
  void close() { file_.put_u32_be(at_, file_.size() - at_ - 4); }

 private:
  ByteWriter& file_;
  std::size_t at_;
};

/// 0.1 mm as whole micrometres; a half 0.1 mm is dropped first.
void push_length(ByteWriter& file, double length) {
  file.u32_be(static_cast<std::uint64_t>(100 * static_cast<std::int64_t>(length)));
}

void push_wide_text(ByteWriter& file, std::string_view ascii) {
  file.u16_be(2 * ascii.size());
  for (char c : ascii) file.u16_be(static_cast<unsigned char>(c));
}

void push_narrow_text(ByteWriter& file, std::string_view text) {
  file.u16_be(text.size());
  file.text(text);
}

/// Jumps are not written: the stitch after them goes the whole way.
void push_stitches(ByteWriter& file, MachineStitch needle, std::span<const MachineStitch> stitches) {
  constexpr unsigned long_stitch = 0x8001, long_stitch_end = 0x8002, trim = 0x8003;
  for (const MachineStitch& stitch : stitches) {
    if (stitch.kind == MachineStitchKind::Trim || stitch.kind == MachineStitchKind::End) file.u16_be(trim);
    if (stitch.kind != MachineStitchKind::Stitch) continue;
    int dx = stitch.x - needle.x;
    int dy = stitch.y - needle.y;
    needle = stitch;
    if (std::max(std::abs(dx), std::abs(dy)) <= 127) {
      file.u8(static_cast<unsigned>(dx));
      file.u8(static_cast<unsigned>(dy));
    } else {
      file.u16_be(long_stitch);
      file.u16_be(static_cast<unsigned>(dx));
      file.u16_be(static_cast<unsigned>(dy));
      file.u16_be(long_stitch_end);
    }
  }
}

void push_thread(ByteWriter& file, std::span<const MachineStitch> stitches, bool is_first, Point center,
                 Rgb color) {
  MachineStitch start = stitches.empty() || is_first ? MachineStitch{} : stitches.front();
  MachineStitch end = stitches.empty() ? MachineStitch{} : stitches.back();
  file.bytes(std::array<std::uint8_t, 3>{0, 5, 0});
  LengthField section(file);
  push_length(file, start.x - center.x);
  push_length(file, center.y - start.y);
  file.bytes(std::array<std::uint8_t, 10>{1, 0, color.r, color.g, color.b, 0, 0, 0, 5, 0x28});
  push_narrow_text(file, "");
  push_narrow_text(file, hex_text(color));
  push_narrow_text(file, "");
  push_length(file, end.x - start.x);
  push_length(file, start.y - end.y);
  file.bytes(std::array<std::uint8_t, 3>{0, 1, 0});
  LengthField codes(file);
  file.bytes(std::array<std::uint8_t, 3>{0x0a, 0xf6, 0});
  push_stitches(file, start, stitches);
  codes.close();
  file.u8(0);
  section.close();
}

}  // namespace

Bytes write_vp3(std::span<const MachineStitch> stitches, std::span<const Rgb> colors) {
  constexpr std::string_view producer = "Produced by     Software Ltd";
  auto is_kind = [](MachineStitchKind kind) {
    return [kind](const MachineStitch& s) { return s.kind == kind; };
  };
  auto is_change = is_kind(MachineStitchKind::ColorChange);
  auto thread_count = std::count_if(stitches.begin(), stitches.end(), is_change) + 1;
  auto ends = std::count_if(stitches.begin(), stitches.end(), is_kind(MachineStitchKind::End));
  MachineExtents extents = machine_extents(stitches);
  double width = extents.width(), height = extents.height();
  // In whole 0.1 mm, so that every thread starts where it should.
  Point center{std::trunc(extents.max_x - width / 2), std::trunc(extents.max_y - height / 2)};

  ByteWriter file;
  file.reserve(2 * stitches.size() + 4096);
  file.text("%vsm%");
  file.u8(0);
  push_wide_text(file, producer);
  file.bytes(std::array<std::uint8_t, 3>{0, 2, 0});
  LengthField rest_of_file(file);
  push_wide_text(file, "");
  push_length(file, extents.max_x);
  push_length(file, -extents.min_y);
  push_length(file, extents.min_x);
  push_length(file, -extents.max_y);
  file.u32_be(static_cast<std::uint64_t>(std::ssize(stitches) - ends));
  file.u8(0);
  file.u8(static_cast<std::uint64_t>(thread_count));
  file.bytes(std::array<std::uint8_t, 6>{0x0c, 0, 1, 0, 3, 0});
  LengthField design(file);
  push_length(file, center.x);
  push_length(file, -center.y);
  file.fill(3, 0);
  for (double length : {-width / 2, width / 2, -height / 2, height / 2, width, height})
    push_length(file, length);
  push_wide_text(file, "");
  file.text("dd");
  for (std::uint64_t factor : {4096, 0, 0, 4096}) file.u32_be(factor);
  file.text("xxPP");
  file.u16_be(0x0100);
  push_wide_text(file, producer);
  file.u16_be(static_cast<std::uint64_t>(thread_count));

  for (std::size_t thread = 0; thread < static_cast<std::size_t>(thread_count); ++thread) {
    // A change of thread is the first command of the thread it leads to.
    auto from = stitches.begin() + (thread > 0 ? 1 : 0);
    auto end = std::find_if(from, stitches.end(), is_change);
    std::span<const MachineStitch> section(stitches.begin(), end);
    push_thread(file, section, thread == 0, center, thread < colors.size() ? colors[thread] : Rgb{});
    stitches = stitches.subspan(section.size());
  }
  design.close();
  rest_of_file.close();
  return file.take();
}

}  // namespace purnel
