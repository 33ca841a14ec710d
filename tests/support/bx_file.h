/*
 * Builds BX files in memory, so that a reader can be tested without a file on disk. Each letter
 * writes itself as point data, fixed filler and an entry with its character; the letters are
 * joined into one stream behind their count, and the stream is packed and set behind a header. The
 * steps are separate, so that a test can also wrap a stream of its own. The order and width of the
 * fields are the format itself, so any change must match the reader.
 */
#pragma once

#include <bzlib.h>

#include <string>
#include <vector>

#include "base/bytes.h"
#include "geom/point.h"

namespace purnel {

/// One letter as a BX file holds it.
struct BxFileLetter {
  std::string character = "H";
  /// An H of 300 × 500 units.
  std::vector<Polyline> lines = {
      {{0, 0}, {0, 250}, {0, 500}, {0, 250}, {300, 250}, {300, 0}, {300, 250}, {300, 500}}};
  int baseline = 0;
  unsigned order = 0;
  unsigned line_flag = 0x10002;
  // The length is given because the key holds NULs, and a plain literal would end at the first
  // one.
  std::string key{".\5\0\0\0name\0", 10};  // of the character's entry, with what lies between it and the tab

  void write(ByteWriter& out) const {
    using namespace std::string_view_literals;
    ByteWriter flags, across, up;
    // Carried on from line to line, so the first point of a line is a step from the end of the one
    // before; the very first is a step from (0, 0).
    Point last;
    for (const Polyline& line : lines) {
      for (const Point& point : line) {
        // Compared by address, not by value: a line that returns to its starting point must not be
        // flagged again.
        flags.u32_le(&point == &line.front() ? line_flag : 0);
        // Steps may be negative, so they go through int before unsigned; −250 becomes 65286 in
        // sixteen bits.
        across.u16_le(static_cast<unsigned>(static_cast<int>(point.x - last.x)));
        up.u16_le(static_cast<unsigned>(static_cast<int>(point.y - last.y)));
        last = point;
      }
    }
    // There are four bytes of flags to a point, so the H with its eight points gives 32 / 4 = 8.
    for (std::size_t number : {std::size_t{2}, std::size_t{2}, flags.size() / 4}) out.u32_le(number);
    out.fill(flags.size(), 0);
    for (const ByteWriter* part : {&flags, &across, &up}) out.bytes(part->bytes());

    out.text(
        "IDMDTL of another kind IDMDTL\2\0\0\0"
        "\3\0\0\0ab\0\1\0\0\0x"
        "\4\0\0\0\7\7\0\0\0\0"sv);
    out.fill(66, 0);
    // Fixed point with sixteen bits of fraction: a baseline of 2 is written as 131072.
    out.u32_le(static_cast<unsigned>(baseline * 65536));
    out.text("Expanded\0treeitem\0index\0\4\0\0\0"sv);
    out.u32_le(order);
    out.text("\t\t\t..\t" + key);
    // The length counts the closing NUL, so "H" gives 2.
    out.u32_le(character.size() + 1);
    out.text(character + '\0');
  }
};

inline Bytes bx_letters_stream(const std::vector<BxFileLetter>& letters) {
  ByteWriter out;
  out.u32_le(letters.size());
  for (const BxFileLetter& letter : letters) letter.write(out);
  return out.take();
}

inline Bytes bx_file_around(const std::string& name, Bytes stream) {
  // Room for the worst case of bzip2, which is one per cent and 600 bytes more than the input.
  std::string packed(stream.size() + stream.size() / 100 + 600, 0);
  auto size = static_cast<unsigned>(packed.size());
  // The size goes in as the room there is and comes back as the length used.
  BZ2_bzBuffToBuffCompress(packed.data(), &size, reinterpret_cast<char*>(stream.data()),
                           static_cast<unsigned>(stream.size()), 9, 0, 0);
  ByteWriter out;
  out.text(std::string("BX001 installName") + '\0');
  out.u32_le(name.size());
  out.text(name + "BRITONLEAPDIG003 no letters here BRITONLEAPDIG003.");
  out.u32_le(stream.size());
  // The first four bytes, bzip2's own "BZh9", are left out, so a reader has to put them back
  // before it unpacks.
  out.text(packed.substr(4, size - 4));
  return out.take();
}

// The default is a list of one letter, the H, and not an empty list.
inline Bytes bx_file(const std::string& name, const std::vector<BxFileLetter>& letters = {{}}) {
  return bx_file_around(name, bx_letters_stream(letters));
}

}  // namespace purnel
