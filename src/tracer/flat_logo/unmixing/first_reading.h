#pragma once

// What each cell of a logo is made of, going by its own colour alone.

#include <cstdint>
#include <span>
#include <vector>

#include "tracer/flat_logo/logo_picture.h"
#include "tracer/flat_logo/unmixing/distinct_colours.h"
#include "tracer/flat_logo/unmixing/mixtures.h"

namespace purnel {

/// `job(i)` for every i below `count`, on all cores, for jobs too small to be handed out one by one.
template <class Job>
void for_each_index(std::size_t count, Job&& job) {
  constexpr std::size_t batch = 256;
  parallel_for((count + batch - 1) / batch, [&](std::size_t number) {
    for (std::size_t i = number * batch; i < std::min(count, (number + 1) * batch); ++i) job(i);
  });
}

struct CellReading {
  /// Its place in `FirstReading::fits`; none for a pure cell in a flat area, which leaves no doubt.
  std::uint32_t fit = DistinctColours::none;
  /// The palette colour next to it, the first of equals…
  std::uint8_t nearest = 0;
  /// …which it has, but for noise…
  bool pure = false;
  /// …or from which it is at most half as far as from any other.
  bool clear = false;
};

/// Borrows the picture. The palette has 1 to 16 colours.
struct FirstReading {
  FirstReading(const LogoPicture& logo, std::vector<LogoColour> inks);

  LogoColour colour_of(std::size_t cell) const { return picture.pixels[cell].colour(); }
  bool is_clearly(std::size_t cell, std::size_t index) const {
    return cells[cell].clear && cells[cell].nearest == index;
  }
  /// An anchor shows that its nearest colour is really there: it is clear, and lies in a flat area.
  bool is_anchor(std::size_t cell) const { return cells[cell].clear && picture.flat[cell]; }
  bool is_anchor_of(std::size_t cell, std::size_t index) const {
    return is_clearly(cell, index) && picture.flat[cell];
  }

  /// The squared distance between each cell and its best explanation; 0 for cells of a pure colour.
  CellPlane residual() const;

  const LogoPicture& picture;
  std::vector<LogoColour> palette;
  LargeList<CellReading> cells;
  DistinctColours solved;
  std::vector<MixtureFit> fits;  // of the solved colours
};

}  // namespace purnel
