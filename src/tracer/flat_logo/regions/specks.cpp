#include "tracer/flat_logo/regions/specks.h"

#include <algorithm>
#include <optional>

#include "base/parallel.h"
#include "geom/ring.h"
#include "tracer/letters.h"

namespace purnel {

namespace {

/// The side of a square that is as wide on the whole.
double side_of(const ZeroLine& ring) {
  return 2 * band_width({&ring.points, 1});
}

Letters find_letters(const std::vector<std::vector<ZeroLine>>& rings, const LogoLayers& layers,
                     double least_area) {
  std::vector<LetterSurroundings> letters;
  for (std::size_t layer = 0; layer < layers.colours; ++layer) {
    for (const ZeroLine& ring : rings[layer]) {
      if (ring.is_hole || ring.area < least_area) continue;
      const Box box = box_around(ring.points);
      const std::optional<Box> around = around_letter(box, least_area);
      if (!around) continue;
      letters.push_back({*around, layer});
      // Its eyes are specks of the background. In a solid block those are scratches.
      if (side_of(ring) * side_of(ring) < 4 * least_area) letters.push_back({box, layers.colours});
    }
  }
  return Letters(letters);
}

}  // namespace

void drop_specks(std::vector<std::vector<ZeroLine>>& rings, const LogoLayers& layers, double least_area) {
  constexpr double least_cells = 4, least_share_of_dot = 0.36;
  // Less than a cell is noise too.
  const double least_speck = std::max(least_share_of_speck * least_area, 1.0);
  const Letters letters = find_letters(rings, layers, least_area);
  parallel_for(rings.size(), [&](std::size_t layer) {
    std::erase_if(rings[layer], [&](const ZeroLine& ring) {
      if (ring.area >= least_area) return false;
      // A dot is about as wide as long, unlike a scrap of a line, and larger than noise.
      const double square = side_of(ring) * side_of(ring);
      if (ring.area >= least_cells && square >= least_share_of_dot * least_area) return false;
      return square < least_speck || !letters.own(box_around(ring.points), layer);
    });
  });
}

}  // namespace purnel
