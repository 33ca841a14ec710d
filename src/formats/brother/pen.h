#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "base/bytes.h"
#include "formats/machine_stitch.h"

// The stitch stream of the Skitch, sent to the machine as it is or kept as a ".pen" file. It has no header:
// each place is two little-endian words, x and y, with the place in 0.1 mm (y down) in the upper 13 bits and
// a code in the lower three:
//
//   of x    0, 3 at the last place of a colour, 5 at the last of the design
//   of y    0 for a stitch, 1 for a move without sewing, 3 for one of over 5 mm
//
// Locks are sewn out, there and back by 0.7 mm: three times where a thread starts, once where it is cut or
// the design ends, twice before a change of colour.

namespace purnel {

/// A place where the needle goes, in whole 0.1 mm with y down.
struct PenItem {
  std::int16_t x = 0;
  std::int16_t y = 0;
  std::uint32_t block = 0;  // of the design's colours
  std::uint32_t point = 0;  // the design's needle point that it stands for, counted from 1
  bool move = false;        // it goes there without sewing; the first item of a block does, but for the first
  bool trim = false;        // a move that asks for a cut
  bool tie = false;         // a move that needs locks however short it is
};

struct PenStream {
  struct ColorRange {
    std::size_t first = 0;
    std::size_t end = 0;  // one past its last record
    std::size_t block = 0;
    friend bool operator==(const ColorRange&, const ColorRange&) = default;
  };

  Bytes bytes;
  std::vector<std::uint32_t> record_sources;  // for every record the `PenItem::point` that it was made for
  std::vector<ColorRange> color_ranges;
  MachineExtents extents;  // of what is sewn, without moves and locks

  std::size_t record_count() const { return record_sources.size(); }
};

/// Neither the first nor the last item may be a move.
PenStream encode_pen_stream(std::span<const PenItem> items);

}  // namespace purnel
