/*
 * Writes the PEC block and the file that holds nothing else. A header of fixed size comes first,
 * then the sizes and the corner, the stitches as steps from place to place, and the pictures. The
 * distance to the pictures is known only after the stitches, so it is filled in later. The stitch
 * writer remembers jumps and trims between items, because their codes depend on what came before.
 */
#include <fmt/format.h>

#include <array>

#include "base/error.h"
#include "formats/brother/pec.h"
#include "formats/thread_match.h"
#include "params/threads/thread_palettes.h"

namespace purnel {

namespace {

constexpr std::size_t most_colors = 256;  // one byte counts them
constexpr std::size_t color_space = 463;  // for the thread numbers, filled up with blanks

void push_header(ByteWriter& file, std::string_view name, std::span<const Rgb> colors) {
  std::string label;
  for (char c : name) {
    // Bytes beyond ASCII are dropped one by one, so a letter of several bytes vanishes as a whole.
    if (static_cast<unsigned char>(c) < 0x80 && label.size() < 8) label += c;
  }
  file.text(fmt::format("LA:{:<16}\r{:12}", label, ""));
  file.bytes(std::array<std::uint8_t, 4>{0xff, 0x00, 0x06, 0x26});  // pictures have 38 rows of 6 bytes
  if (colors.empty()) {
    // As long as the 12 blanks and the count in the other branch, so the header stays at 512
    // bytes; the last byte, 0xff, is a count of 0 less one.
    file.bytes(std::array<std::uint8_t, 13>{0x20, 0x20, 0x20, 0x20, 0x64, 0x20, 0x00, 0x20, 0x00, 0x20, 0x20,
                                            0x20, 0xff});
  } else {
    file.fill(12, ' ');
    file.u8(colors.size() - 1);
    for (std::size_t thread : choose_pec_threads(colors)) file.u8(thread);
  }
  file.fill(color_space - colors.size(), ' ');
}

/// Moves are one byte a direction where they are short, else two with room for a flag.
class StitchWriter {
 public:
  explicit StitchWriter(ByteWriter& file) : file_(file) {}

  void write(std::span<const MachineStitch> stitches) {
    MachineStitch before;
    for (const MachineStitch& stitch : stitches) {
      int dx = stitch.x - before.x;
      int dy = stitch.y - before.y;
      // Trims and colour changes move this on too but write no step, so they must stand where the
      // item before them does, or later places shift.
      before = stitch;
      switch (stitch.kind) {
        case MachineStitchKind::Stitch:
          // Two zero bytes are a stitch on the spot, which sets the needle down where the jump
          // landed.
          if (jumped_ && dx != 0 && dy != 0) file_.u16_le(0);
          push_step(dx);
          push_step(dy);
          jumped_ = trimmed_ = false;
          break;
        case MachineStitchKind::Jump:
          // The trim holds for every jump up to the next stitch. A trim that no jump follows
          // leaves no code.
          push_long_step(dx, trimmed_ ? trim_flag : jump_flag);
          push_long_step(dy, trimmed_ ? trim_flag : jump_flag);
          jumped_ = true;
          break;
        case MachineStitchKind::Trim:
          trimmed_ = true;
          break;
        case MachineStitchKind::ColorChange:
          if (jumped_) file_.u16_le(0);
          // No step can look like this or like the end mark: a short one starts below 0x80, a long
          // one with at most 0xaf.
          file_.u16_be(0xfeb0);
          file_.u8(odd_change_ ? 2 : 1);
          odd_change_ = !odd_change_;
          jumped_ = false;
          break;
        case MachineStitchKind::End:
          file_.u8(0xff);
          // Whatever follows the end is ignored, and without an end item no 0xff is written.
          return;
      }
    }
  }

 private:
  static constexpr unsigned long_step = 0x8000, jump_flag = 0x1000, trim_flag = 0x2000;

  void push_step(int step) {
    if (step >= -63 && step <= 62) {
      // Seven bits in two's complement: -1 becomes 0x7f and -63 becomes 0x41.
      file_.u8(static_cast<unsigned>(step) & 0x7f);
    } else {
      push_long_step(step, 0);
    }
  }

  void push_long_step(int step, unsigned flag) {
    // A jump of 100 is 0x9064 and a plain step of -100 is 0x8f9c. Only -2048 to 2047 fit in the 12
    // bits.
    file_.u16_be(long_step | flag | (static_cast<unsigned>(step) & 0xfff));
  }

  ByteWriter& file_;
  bool jumped_ = true;  // since the last stitch
  bool trimmed_ = false;
  bool odd_change_ = true;
};

}  // namespace

std::vector<std::size_t> choose_pec_threads(std::span<const Rgb> colors) {
  return match_threads(colors, pec_thread_table());
}

void pec_block(ByteWriter& file, std::string_view name, std::span<const MachineStitch> stitches,
               std::span<const Rgb> colors) {
  if (colors.size() > most_colors) {
    throw Error(fmt::format("PES and PEC files hold at most {} colors, and this design has {}", most_colors,
                            colors.size()));
  }
  push_header(file, name, colors);

  std::size_t body = file.size();
  MachineExtents extents = machine_extents(stitches);
  file.u16_le(0);
  // Holds the place for the distance to the pictures.
  file.u24_le(0);
  file.bytes(std::array<std::uint8_t, 3>{0x31, 0xff, 0xf0});
  file.u16_le(static_cast<unsigned>(extents.width()));
  file.u16_le(static_cast<unsigned>(extents.height()));
  file.u16_le(480);
  file.u16_le(432);
  // Where the design's corner lies, written like a jump from there to (0, 0).
  file.u16_be(0x9000 | (static_cast<unsigned>(-extents.min_x) & 0xfff));
  // A top edge at -250 gives 0x90fa, the jump of 250 that leads back to 0.
  file.u16_be(0x9000 | (static_cast<unsigned>(-extents.min_y) & 0xfff));
  StitchWriter(file).write(stitches);

  // Counted from `body`, and before the pictures are appended, so that it points at the first of
  // them.
  file.put_u24_le(body + 2, file.size() - body);
  push_pec_pictures(file, stitches, extents);
}

Bytes write_pec(std::string_view name, std::span<const MachineStitch> stitches, std::span<const Rgb> colors) {
  ByteWriter file;
  file.reserve(2 * stitches.size() + 4096);
  file.text("#PEC0001");
  pec_block(file, name, stitches, colors);
  return file.take();
}

}  // namespace purnel
