#pragma once

// Which cells are no blends, though they have none of the logo's colours? Those of softly shaded areas.

#include "tracer/flat_logo/unmixing/first_reading.h"

namespace purnel {

/// Where all neighbours of a cell have nearly its colour, there is no edge that could have mixed it: it
/// counts as the palette colour next to it. What lies between such an area and its neighbour is a blend of
/// the area's own shade, and counts in the same way.
///
/// Built once, then only read, from any number of threads. Borrows the reading.
class Shades {
 public:
  explicit Shades(const FirstReading& reading);

  /// None for a cell that is in no such area, nor at the edge of one.
  std::optional<Blend> reading_of(std::size_t cell) const;

 private:
  /// Half see-through, white can be nearer to blue than to white. It is a blend with the sheet, not a shade.
  bool shows_nearest_colour(std::size_t cell) const;
  bool is_shaded(std::size_t cell) const;

  const FirstReading& reading_;
  PixelMask shaded_;
  bool any_ = false;
};

}  // namespace purnel
