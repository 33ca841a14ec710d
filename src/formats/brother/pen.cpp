/*
 * Turns needle places into the Skitch's stream of four-byte records and adds the locks that hold
 * the thread. The encoder walks the items once and keeps the place of the needle, from which it
 * tells short moves from long ones. Locks go around moves that cut, ask for locks or are long,
 * around changes of colour, and at both ends of the design. The end codes sit on the last record
 * of a lock, not on the item's own. Every record passes through one method, which also notes its
 * source and its colour range.
 */
#include "formats/brother/pen.h"

#include <algorithm>
#include <cmath>

#include "geom/point.h"

namespace purnel {

namespace {

// What a place is, in the low three bits of its words.
constexpr unsigned stitch_code = 0, move_code = 1, long_move_code = 3;             // of the y word
constexpr unsigned plain_code = 0, end_of_color_code = 3, end_of_design_code = 5;  // of the x word

constexpr double longest_plain_move = 50;
constexpr double lock_length = 8;

// How often a lock goes there and back.
constexpr int pairs_at_start = 3, pairs_at_end = 1, pairs_before_change = 2;

/// On which side of an item the stitches lie that its lock points along.
enum class Side { Before, After };

Point place_of(const PenItem& item) {
  return {static_cast<double>(item.x), static_cast<double>(item.y)};
}

MachineExtents sewn_extents(std::span<const PenItem> items) {
  // Without items there is no first place to start from, and the extents stay at their defaults.
  if (items.empty()) return {};
  const PenItem& first = items.front();  // never a move
  MachineExtents extents{first.x, first.y, first.x, first.y};
  for (const PenItem& item : items) {
    if (!item.move) extents.include(item.x, item.y);
  }
  return extents;
}

class PenEncoder {
 public:
  explicit PenEncoder(std::span<const PenItem> items) : items_(items) {
    constexpr std::size_t most_locks = 10;  // at a move or a change of colour
    auto moves = static_cast<std::size_t>(
        std::count_if(items.begin(), items.end(), [](const PenItem& item) { return item.move; }));
    // A change of colour takes the most: 2 pairs before and 3 after it, at 2 records each. Later
    // blocks begin with a move, so `moves` counts the changes too; the one more is for the start
    // and end of the design.
    std::size_t records = items.size() + most_locks * (moves + 1);
    stream_.bytes.reserve(4 * records);
    stream_.record_sources.reserve(records);
  }

  PenStream encode() {
    for (std::size_t i = 0; i < items_.size(); ++i) {
      const PenItem& item = items_[i];
      Point at = place_of(item);
      // A short move without wishes falls through and becomes a single record, with the thread
      // left uncut and unlocked.
      if (item.move && i > 0 && (item.trim || item.tie || distance(needle_, at) > longest_plain_move)) {
        // Has to come before `push_move`, which takes `needle_` to the new place.
        push_pen_locks(needle_, pen_lock_direction(i - 1, Side::Before), pairs_at_end, plain_code,
                       items_[i - 1].point, item.block);
        push_move(item);
        push_pen_locks(at, pen_lock_direction(i, Side::After), pairs_at_start, plain_code, item.point,
                       item.block);
        // Skips the checks for the end of a colour or the design below, so an item of the same
        // block must follow such a move.
        continue;
      }
      push(at, plain_code, item.move ? move_code : stitch_code, item.point, item.block);
      needle_ = at;
      if (i == 0)
        push_pen_locks(at, pen_lock_direction(i, Side::After), pairs_at_start, plain_code, item.point,
                       item.block);
      if (i + 1 == items_.size()) {
        push_pen_locks(at, pen_lock_direction(i, Side::Before), pairs_at_end, end_of_design_code, item.point,
                       item.block);
      } else if (items_[i + 1].block != item.block) {
        push_pen_locks(at, pen_lock_direction(i, Side::Before), pairs_before_change, end_of_color_code,
                       item.point, item.block);
        // Takes the next block's first item out of the loop, as its move and locks are written
        // here. The end checks don't see it, so a block needs more than this one item.
        const PenItem& next = items_[++i];
        if (place_of(next) != at) push_move(next);
        std::size_t ahead = i + 2 < items_.size() ? i + 2 : i;
        push_pen_locks(needle_, pen_lock_direction(ahead, Side::After), pairs_at_start, plain_code,
                       next.point, next.block);
      }
    }
    stream_.extents = sewn_extents(items_);
    // Hands the stream away, so an encoder can be used only once.
    return std::move(stream_);
  }

 private:
  /// Which way the locks at an item point: along the stitches on one side of it, seen over
  /// a few of them so that one tiny stitch doesn't decide. The result is `lock_length` long.
  Point pen_lock_direction(std::size_t index, Side side) const {
    constexpr std::size_t most_places = 5;
    // As long as `lock_length`: 8 divided by the square root of 2 in each direction.
    constexpr Point diagonal{5.65685424949238, 5.65685424949238};
    // Keeps the search inside the items; at either end there may be nothing to look at.
    std::size_t places = std::min(most_places, side == Side::After ? items_.size() - 1 - index : index);
    Point from = place_of(items_[index]);
    Point sum, longest;
    for (std::size_t place = 1; place <= places; ++place) {
      const PenItem& item = items_[side == Side::After ? index + place : index - place];
      if (item.move) continue;
      // Adds up the ways from the item itself, not from place to place. With places 3 and 6 to the
      // right the sum is 3, then 9, and the search stops.
      sum += place_of(item) - from;
      // Stitches that turn back can shrink the sum, so the longest one so far is kept.
      if (length(sum) > length(longest)) longest = sum;
      if (length(sum) >= lock_length) break;
    }
    // Also keeps the next line from dividing by zero.
    if (length(longest) <= 0.1) return diagonal;
    return longest * lock_length / length(longest);
  }

  void push_move(const PenItem& to) {
    Point at = place_of(to);
    bool is_long = distance(needle_, at) > longest_plain_move;
    push(at, plain_code, is_long ? long_move_code : move_code, to.point, to.block);
    needle_ = at;
  }

  /// Out and back `pairs` times; the last place back has the code.
  void push_pen_locks(Point at, Point way, int pairs, unsigned last_code, std::uint32_t point,
                      std::size_t block) {
    // Seven eighths of a way of 8 is 7, or 0.7 mm.
    Point out = at + way * 7 * 0.125;
    for (int pair = 1; pair <= pairs; ++pair) {
      push({std::floor(out.x + 0.5), std::floor(out.y + 0.5)}, plain_code, stitch_code, point, block);
      // Each pair ends exactly at `at`, so locks leave `needle_` true without setting it.
      push(at, pair == pairs ? last_code : plain_code, stitch_code, point, block);
    }
  }

  void push(Point at, unsigned x_code, unsigned y_code, std::uint32_t point, std::size_t block) {
    push_word(at.x, x_code);
    push_word(at.y, y_code);
    std::size_t record = stream_.record_sources.size();
    stream_.record_sources.push_back(point);
    std::vector<PenStream::ColorRange>& ranges = stream_.color_ranges;
    // Locks before a change carry the old block and those after it the new one, so a range ends
    // with the record that has the colour's end code.
    if (ranges.empty() || ranges.back().block != block) ranges.push_back({record, record, block});
    ranges.back().end = record + 1;
  }

  void push_word(double value, unsigned code) {
    // 13 bits, so ±409.6 mm.
    auto whole = static_cast<int>(std::clamp(value, -4096.0, 4095.0));
    // -10 with code 3 becomes 0xffb3, stored as B3 FF. Without the clamp a place too far out would
    // lose its high bits and land on the other side.
    unsigned word = static_cast<unsigned>(whole) << 3 | code;
    stream_.bytes.push_back(static_cast<std::uint8_t>(word));
    stream_.bytes.push_back(static_cast<std::uint8_t>(word >> 8));
  }

  std::span<const PenItem> items_;
  PenStream stream_;
  Point needle_;
};

}  // namespace

PenStream encode_pen_stream(std::span<const PenItem> items) {
  return PenEncoder(items).encode();
}

}  // namespace purnel
