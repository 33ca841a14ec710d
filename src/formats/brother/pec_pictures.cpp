/*
 * Draws the small one-bit previews that follow the stitches of a PEC block. A framed blank picture
 * is made at compile time and copied for the whole design and for each thread's part. One pass
 * over the stitches sets a pixel where each stitch ends, in the whole and in the part that is
 * open, and a colour change opens the next part. The whole is written first, then the parts in
 * sewing order.
 */
#include <algorithm>
#include <array>
#include <cmath>

#include "formats/brother/pec.h"

namespace purnel {

namespace {

constexpr std::size_t width = 48, height = 38, row_bytes = width / 8;

/// The leftmost pixel is the lowest bit of the first byte.
struct Picture {
  std::array<std::uint8_t, row_bytes * height> bytes{};

  constexpr void set(std::size_t x, std::size_t y) {
    // Pixel 10 of a row is bit 2 of its second byte.
    bytes[y * row_bytes + x / 8] |= static_cast<std::uint8_t>(1 << x % 8);
  }
};

constexpr Picture frame = [] {
  Picture picture;
  for (std::size_t y = 1; y <= height / 2; ++y) {
    // Rows 1, 2 and 3 start at columns 4, 3 and 2, which rounds the corner; the other quarters are
    // mirrored from this one.
    std::size_t left = y < 4 ? 5 - y : 1;
    std::size_t right = y == 1 ? width - 1 - left : left;  // the top edge is a line from corner to corner
    for (std::size_t x = left; x <= right; ++x) {
      for (std::size_t row : {y, height - 1 - y}) {
        picture.set(x, row);
        picture.set(width - 1 - x, row);
      }
    }
  }
  return picture;
}();

/// Design to pixels: the middle of the design comes into the middle of the picture.
struct View {
  double scale, shift_x, shift_y;

  View(const MachineExtents& extents, double room_x, double room_y) {
    double w = extents.width(), h = extents.height();
    // The tighter direction decides: 440 by 170 in a room of 44 by 34 gives 0.1, not 0.2. Sizes
    // below 1 count as 1, so a design without width or height doesn't divide by zero.
    scale = std::min(room_x / std::max(w, 1.0), room_y / std::max(h, 1.0));
    shift_x = width / 2 - (extents.min_x + w / 2) * scale;
    shift_y = height / 2 - (extents.min_y + h / 2) * scale;
  }

  void draw(const MachineStitch& stitch, Picture& picture) const {
    double x = std::floor(stitch.x * scale + shift_x);
    double y = std::floor(stitch.y * scale + shift_y);
    // Checked while still signed, since a negative double can't be converted to an index.
    if (x < 0 || x >= width || y < 0 || y >= height) return;
    picture.set(static_cast<std::size_t>(x), static_cast<std::size_t>(y));
  }
};

}  // namespace

void push_pec_pictures(ByteWriter& file, std::span<const MachineStitch> stitches,
                       const MachineExtents& extents) {
  View whole_view(extents, 44, 34);
  View part_view(extents, 43, 33);
  Picture whole = frame;
  std::vector<Picture> parts{frame};
  for (const MachineStitch& stitch : stitches) {
    // Even a thread without stitches gets its framed picture, so that the pictures stay in step
    // with the changes.
    if (stitch.kind == MachineStitchKind::ColorChange) parts.push_back(frame);
    if (stitch.kind != MachineStitchKind::Stitch) continue;
    whole_view.draw(stitch, whole);
    part_view.draw(stitch, parts.back());
  }
  file.bytes(whole.bytes);
  for (const Picture& part : parts) file.bytes(part.bytes);
}

}  // namespace purnel
