#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "base/bytes.h"
#include "formats/machine_stitch.h"

// The stitch stream of the Skitch: absolute places of four bytes each, with the locks sewn out and the kind
// of place in the low bits. It is sent to the machine as it is, or kept as a ".pen" file.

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
