#include "checks/stitches/piled_thread.h"

#include <algorithm>
#include <cmath>

#include "base/parallel.h"

namespace purnel {

namespace {

constexpr double thread_square = 10;

/// Thread is laid into the squares in samples no longer than this.
constexpr double thread_sample = 2.5;
constexpr double most_samples = 4096;

/// How far beyond its band a stitch is still looked at, against rounding.
constexpr double leeway = 0.01;

struct Pile {
  std::optional<std::size_t> object;
  Point at;
  double thickness_mm = 0;
};

/// The thread on the squares of one band.
class LaidThread {
 public:
  LaidThread(const StitchedDesign& design, Point origin, const SquareBand& band, const StitchBands& stitches)
      : design_(design),
        origin_(origin),
        band_(band),
        top_(origin.y + band.top - leeway),
        bottom_(origin.y + band.bottom + leeway),
        squares_(band.first, band.last, band.most_flat) {
    stitches.for_needles_between(top_, bottom_, [this](const Needle& needle, const Polyline& points) {
      if (needle.point > 0) lay(points[needle.point - 1], points[needle.point], needle);
    });
  }

  std::vector<Pile> piles(double thickest_mm) const {
    std::vector<Pile> piles;
    squares_.for_each([&](Square square, const ThreadCell& thread) {
      double thickness_mm = static_cast<double>(thread.length) / 10;
      if (!(thickness_mm > thickest_mm && thread.length > 0)) return;
      const Needle& first = first_comers_[thread.first_comer];
      piles.push_back({design_.owner(first.block, first.run, first.point),
                       origin_ + middle_of(square, thread_square), thickness_mm});
    });
    return piles;
  }

 private:
  /// Small, because there are many and every stitch crosses several.
  struct ThreadCell {
    float length = 0;  // stays single precision: its rounding can decide at a limit
    std::uint32_t first_comer = 0;
  };

  void lay(Point from, Point to, const Needle& end) {
    auto [top, bottom] = std::minmax(from.y, to.y);
    if (bottom < top_ || top > bottom_) return;
    double length = distance(from, to);
    if (!(length > 0 && std::isfinite(length))) return;
    double samples = std::clamp(std::ceil(length / thread_sample), 1.0, most_samples);
    auto portion = static_cast<float>(length / samples);

    // A long stitch crosses many bands, and each takes only its own samples.
    double begin = 0, stop = samples;
    if (top < top_ || bottom > bottom_) {
      auto sample_at = [&](double y) {
        return samples * std::clamp((y - from.y) / (to.y - from.y), 0.0, 1.0);
      };
      begin = std::floor(std::min(sample_at(top_), sample_at(bottom_)));
      stop = std::max(sample_at(top_), sample_at(bottom_));
    }
    for (double sample = begin + 0.5; sample < stop; ++sample) {
      Point at = from + sample / samples * (to - from) - origin_;
      if (!band_.holds(at.y)) continue;
      // Nothing lies left of the origin but by rounding, so dropping the fraction is rounding down.
      ThreadCell& square = squares_[{to_count<std::int64_t>(at.x / thread_square),
                                     to_count<std::int64_t>(at.y / thread_square)}];
      if (square.length == 0) square.first_comer = number_of(end);
      square.length += portion;
    }
  }

  std::uint32_t number_of(const Needle& needle) {
    if (first_comers_.empty() || first_comers_.back() != needle) first_comers_.push_back(needle);
    return static_cast<std::uint32_t>(first_comers_.size() - 1);
  }

  const StitchedDesign& design_;
  Point origin_;
  SquareBand band_;
  double top_;
  double bottom_;
  SquareGrid<ThreadCell> squares_;
  std::vector<Needle> first_comers_;  // whose they are is asked only for the few squares that pile up
};

}  // namespace

Tallies find_piled_thread(const StitchedDesign& design, const Box& extent, const StitchBands& stitches,
                          double thickest_mm) {
  Point size = (extent.max - extent.min) / thread_square;
  Square last{to_count<std::int64_t>(std::ceil(size.x)), to_count<std::int64_t>(std::ceil(size.y))};
  std::vector<SquareBand> bands = stitches.bands({0, 0}, last, thread_square);
  auto piles_in = [&](std::size_t i) {
    return LaidThread(design, extent.min, bands[i], stitches).piles(thickest_mm);
  };
  Tallies piled;
  for (const std::vector<Pile>& piles : parallel_map(bands.size(), piles_in)) {
    for (const Pile& pile : piles) piled.add(pile.object, pile.at, pile.thickness_mm);
  }
  return piled;
}

}  // namespace purnel
