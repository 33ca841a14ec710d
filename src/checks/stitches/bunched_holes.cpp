#include "checks/stitches/bunched_holes.h"

#include <algorithm>
#include <limits>

#include "base/parallel.h"
#include "checks/stitches/stitch_messages.h"

namespace purnel {

namespace {

constexpr double hole_square = 10 * hole_square_mm;

struct HoleSpot {
  Square square;
  Needle needle;  // the one that made it crowded
  std::uint16_t holes = 0;
};

std::vector<HoleSpot> spots_in(const SquareBand& band, const StitchBands& stitches) {
  SquareGrid<std::uint16_t> holes(band.first, band.last, band.most_flat);
  std::vector<HoleSpot> spots;
  stitches.for_needles_between(band.top, band.bottom, [&](const Needle& needle, const Polyline& points) {
    if (!band.holds(points[needle.point].y)) return;
    Square square = square_at(points[needle.point], hole_square);
    std::uint16_t& count = holes[square];
    if (count == std::numeric_limits<std::uint16_t>::max()) return;
    if (++count == bunched_holes) spots.push_back({square, needle});
  });
  for (HoleSpot& spot : spots) spot.holes = holes[spot.square];
  return spots;
}

}  // namespace

Tallies find_bunched_holes(const StitchedDesign& design, const Box& extent, const StitchBands& stitches) {
  std::vector<SquareBand> bands =
      stitches.bands(square_at(extent.min, hole_square), square_at(extent.max, hole_square), hole_square);
  std::vector<HoleSpot> spots;
  for (const auto& found : parallel_map(bands.size(), [&](auto i) { return spots_in(bands[i], stitches); }))
    spots.insert(spots.end(), found.begin(), found.end());
  std::ranges::sort(spots, {}, &HoleSpot::needle);

  Tallies bunched;
  for (const auto& [square, needle, holes] : spots)
    bunched.add(design.owner(needle.block, needle.run, needle.point), middle_of(square, hole_square), holes);
  return bunched;
}

}  // namespace purnel
