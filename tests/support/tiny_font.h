/*
 * Builds a TrueType file in memory from a handful of fields, so that a test can vary a font's
 * name, weight or outline without a file on disk. The tables are put together first, since the
 * directory in front of them needs each one's size and offset, and their bytes then follow in the
 * same order.
 */
#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "base/bytes.h"

namespace purnel {

/// A TrueType font of 1000 units to the em with one letter, which has one contour of straight lines.
struct TinyFont {
  std::string family = "Tiny";
  std::vector<std::pair<int, int>> contour = {{0, 0}, {0, 700}, {100, 700}, {100, 0}};
  int weight = 400;
  int family_class = 0;
  int panose_kind = 0;
  int panose_serifs = 0;
  int italic_angle = 0;
  bool fixed_pitch = false;
  int letter = 'I';

  Bytes bytes() const {
    // The header gives a box of 0 to 1000 whatever the points are, and the index of the last
    // point, 3 for the default four.
    ByteWriter glyph = words({1, 0, 0, 1000, 1000, static_cast<int>(contour.size()) - 1, 0});
    glyph.fill(contour.size(), 1);  // every point lies on the curve
    for (auto axis : {&std::pair<int, int>::first, &std::pair<int, int>::second}) {
      // Coordinates are stored as steps from the point before: the default y values 0, 700, 700, 0
      // become 0, 700, 0, -700.
      int last = 0;
      for (const auto& point : contour)
        glyph.u16_be(static_cast<unsigned>(point.*axis - std::exchange(last, point.*axis)));
    }
    // The text starts at byte 18, after 6 bytes of header and one record of 12.
    ByteWriter name = words({0, 1, 18, 3, 1, 0x409, 1, 2 * static_cast<int>(family.size()), 0});
    for (char c : family) name.u16_be(static_cast<unsigned char>(c));
    // A map, because the directory has to list its tags in ascending order.
    std::map<std::string, ByteWriter> tables = {
        {"OS/2", words({0, 0, weight, 5, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, family_class << 8,
                        panose_kind << 8 | panose_serifs},
                       78)},
        {"cmap", words({0, 1, 3, 1, 0, 12, 6, 12, 0, letter, 1, 1})},
        {"glyf", glyph},
        {"head", words({1, 0, 0, 0, 0, 0, 0x5F0F, 0x3CF5, 0, 1000, 0, 0, 0, 0,
                        0, 0, 0, 0, 0, 0, 0,      0,      0, 0,    0, 1, 0})},
        {"hhea", words({1, 0, 800, -200, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2})},
        {"hmtx", words({500, 0, 500, 0})},
        {"loca", words({0, 0, 0, 0, 0, static_cast<int>(glyph.size())})},
        {"maxp", words({0, 0x5000, 2})},
        {"name", name},
        {"post", words({3, 0, italic_angle, 0, 0, 0, 0, fixed_pitch}, 32)}};

    ByteWriter file = words({1, 0, static_cast<int>(tables.size()), 0, 0, 0});
    // 12 bytes of header and 16 for each of the ten tables put the first table at 172.
    std::size_t offset = file.size() + 16 * tables.size();
    for (const auto& [tag, table] : tables) {
      file.text(tag);
      for (std::size_t field : {std::size_t{0}, offset, table.size()}) file.u32_be(field);
      offset += table.size();
    }
    for (const auto& [tag, table] : tables) file.bytes(table.bytes());
    return file.take();
  }

 private:
  static ByteWriter words(const std::vector<int>& numbers, std::size_t size = 0) {
    ByteWriter table;
    for (int number : numbers) table.u16_be(static_cast<unsigned>(number));
    while (table.size() < size) table.u8(0);
    return table;
  }
};

}  // namespace purnel
