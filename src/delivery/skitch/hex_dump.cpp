/*
 * Compares two byte strings, and prints one as hex with brackets at positions such as the
 * comparison gives.
 */
#include "delivery/skitch/hex_dump.h"

#include <algorithm>

#include "base/text/ascii.h"

namespace purnel {

std::vector<std::size_t> byte_diff(ByteView older, ByteView newer) {
  std::vector<std::size_t> positions;
  for (std::size_t i = 0; i < std::max(older.size(), newer.size()); ++i) {
    if (i >= older.size() || i >= newer.size() || older[i] != newer[i]) positions.push_back(i);
  }
  return positions;
}

std::string hex_dump(ByteView bytes, std::span<const std::size_t> marked) {
  std::string text;
  text.reserve(3 * bytes.size());
  for (std::size_t i = 0; i < bytes.size(); ++i) {
    // Only the first mark left is compared, so with marks 1, 1, 3 the second 1 never matches and 3
    // gets no brackets.
    bool is_marked = !marked.empty() && marked.front() == i;
    if (i > 0) text += ' ';
    if (is_marked) text += '[';
    text += hex_byte(bytes[i]);
    if (is_marked) {
      text += ']';
      marked = marked.subspan(1);
    }
  }
  return text;
}

}  // namespace purnel
