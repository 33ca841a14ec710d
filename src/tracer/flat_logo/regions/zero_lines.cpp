#include "tracer/flat_logo/regions/zero_lines.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <numeric>

#include "geom/ring.h"

namespace purnel {

namespace {

/// The edge from sample i to the one on its right is 2i, that to the one below it 2i + 1.
using EdgeId = std::uint32_t;

/// A zero line's way through one square.
struct Crossing {
  EdgeId from = 0;
  EdgeId to = 0;
  double along = 0;  // where on `from` it enters
};

enum Side : std::uint8_t { top, right, bottom, left, no_side };

struct Way {
  Side from = no_side;
  Side to = no_side;
};

/// By the corners that are inside: 1 top left, 2 top right, 4 bottom right, 8 bottom left. In the two saddles
/// these ways keep the corners apart.
constexpr std::array<std::array<Way, 2>, 16> ways = {{
    {},
    {{{left, top}}},
    {{{top, right}}},
    {{{left, right}}},
    {{{right, bottom}}},
    {{{left, top}, {right, bottom}}},
    {{{top, bottom}}},
    {{{left, bottom}}},
    {{{bottom, left}}},
    {{{bottom, top}}},
    {{{top, right}, {bottom, left}}},
    {{{bottom, right}}},
    {{{right, left}}},
    {{{right, top}}},
    {{{top, left}}},
    {},
}};

double where_margin_is_zero(const LayerFields& fields, std::size_t layer, std::size_t x, std::size_t y,
                            Side side) {
  x += side == right;
  y += side == bottom;
  const bool is_level = side == top || side == bottom;
  const double first = fields.margin(layer, x, y), second = fields.margin(layer, x + is_level, y + !is_level);
  return std::abs(first - second) < 1e-12 ? 0.5 : std::clamp(first / (first - second), 0.0, 1.0);
}

bool middle_is_inside(const LayerFields& fields, std::size_t layer, std::size_t x, std::size_t y) {
  return double{fields.margin(layer, x, y)} + fields.margin(layer, x + 1, y) +
             fields.margin(layer, x + 1, y + 1) + fields.margin(layer, x, y + 1) >
         0;
}

void cross_square(const LayerFields& fields, std::size_t layer, std::size_t x, std::size_t y, unsigned inside,
                  std::vector<Crossing>& crossings) {
  const auto row = static_cast<EdgeId>(2 * fields.samples().width);
  const auto own = static_cast<EdgeId>(y * row + 2 * x);
  const std::array<EdgeId, 4> edges = {own, own + 3, own + row, own + 1};
  std::array<Way, 2> through = ways[inside];
  if (through[1].from != no_side && middle_is_inside(fields, layer, x, y))
    std::swap(through[0].to, through[1].to);
  for (auto [from, to] : through) {
    if (from == no_side) continue;
    crossings.push_back({edges[from], edges[to], where_margin_is_zero(fields, layer, x, y, from)});
  }
}

using CrossingsByLayer = std::vector<std::vector<Crossing>>;

/// Whether the eight squares from here on lie in one layer, as nearly all do.
bool are_eight_alike(const std::uint8_t* above, const std::uint8_t* below) {
  return std::memcmp(above, above + 1, 8) == 0 && std::memcmp(above, below, 9) == 0;
}

/// Through the squares whose top left corners lie in these rows.
CrossingsByLayer march(const LayerFields& fields, std::size_t layer_count, std::size_t first_row,
                       std::size_t end_row) {
  const std::size_t width = fields.samples().width;
  CrossingsByLayer crossings(layer_count);
  std::vector<std::uint8_t> above(width), below(width);
  fields.find_winners(first_row, below);
  for (std::size_t y = first_row; y < end_row; ++y) {
    std::swap(above, below);
    fields.find_winners(y + 1, below);
    for (std::size_t x = 0; x + 1 < width; ++x) {
      while (x % 8 == 0 && x + 9 < width && are_eight_alike(&above[x], &below[x])) x += 8;
      const std::array corners = {above[x], above[x + 1], below[x + 1], below[x]};
      for (unsigned corner = 0, done = 0; done != 15; ++corner) {
        if (done >> corner & 1) continue;
        const std::uint8_t layer = corners[corner];
        unsigned inside = 0;
        for (unsigned i = 0; i < 4; ++i) inside |= unsigned{corners[i] == layer} << i;
        done |= inside;
        if (inside != 15 && layer < layer_count) cross_square(fields, layer, x, y, inside, crossings[layer]);
      }
    }
  }
  return crossings;
}

/// Follows the crossings of one layer from square to square.
class RingChainer {
 public:
  RingChainer(const std::vector<CrossingsByLayer>& bands, std::size_t layer, PixelGrid samples)
      : width_(static_cast<EdgeId>(samples.width)), row_starts_(samples.height + 1) {
    for (const CrossingsByLayer& band : bands) {
      for (const Crossing& crossing : band[layer]) ++row_starts_[row_of(crossing.from) + 1];
    }
    std::partial_sum(row_starts_.begin(), row_starts_.end(), row_starts_.begin());
    crossings_.resize(row_starts_.back());
    used_.resize(row_starts_.back());

    std::vector<std::size_t> row_ends = row_starts_;
    for (const CrossingsByLayer& band : bands) {
      for (const Crossing& crossing : band[layer]) crossings_[row_ends[row_of(crossing.from)]++] = crossing;
    }
    for (std::size_t y = 0; y < samples.height; ++y) {
      std::ranges::sort(crossings_.data() + row_starts_[y], crossings_.data() + row_ends[y], {},
                        &Crossing::from);
    }
  }

  std::size_t size() const { return crossings_.size(); }

  /// In samples. Empty when this crossing belongs to an earlier ring, or to a chain that doesn't close.
  Ring ring_from(std::size_t start) {
    Ring ring;
    for (std::size_t at = start; at < size() && !used_[at]; at = entered_at(crossings_[at].to)) {
      used_[at] = true;
      ring.push_back(point_of(crossings_[at]));
      if (crossings_[at].to == crossings_[start].from) return ring;
    }
    return {};
  }

 private:
  std::size_t row_of(EdgeId edge) const { return edge / 2 / width_; }

  /// `size()` when there is none.
  std::size_t entered_at(EdgeId edge) const {
    const Crossing* end = crossings_.data() + row_starts_[row_of(edge) + 1];
    const Crossing* found = std::ranges::lower_bound(crossings_.data() + row_starts_[row_of(edge)], end, edge,
                                                     {}, &Crossing::from);
    return found != end && found->from == edge ? static_cast<std::size_t>(found - crossings_.data()) : size();
  }

  Point point_of(const Crossing& crossing) const {
    const Point sample = {static_cast<double>(crossing.from / 2 % width_),
                          static_cast<double>(row_of(crossing.from))};
    return sample + (crossing.from % 2 == 0 ? Point{crossing.along, 0} : Point{0, crossing.along});
  }

  LargeList<Crossing> crossings_;  // by the edge that they come from
  PixelMask used_;
  EdgeId width_;
  std::vector<std::size_t> row_starts_;
};

std::vector<ZeroLine> chain_rings(const LayerFields& fields, RingChainer chainer, double least_area) {
  std::vector<ZeroLine> lines;
  for (std::size_t start = 0; start < chainer.size(); ++start) {
    Ring ring = chainer.ring_from(start);
    if (ring.size() < 3) continue;
    const double area = signed_area(ring) / static_cast<double>(fields.factor() * fields.factor());
    if (std::abs(area) < least_area) continue;
    for (Point& point : ring) point = fields.to_cells(point);
    lines.push_back({std::move(ring), std::abs(area), area >= 0});
  }
  return lines;
}

}  // namespace

std::vector<std::vector<ZeroLine>> find_zero_lines(const LayerFields& fields, std::size_t layer_count,
                                                   double least_area) {
  constexpr std::size_t band_rows = 64;
  const std::size_t rows = fields.samples().height - 1;
  const std::vector<CrossingsByLayer> bands =
      parallel_map((rows + band_rows - 1) / band_rows, [&](std::size_t band) {
        return march(fields, layer_count, band * band_rows, std::min((band + 1) * band_rows, rows));
      });
  return parallel_map(layer_count, [&](std::size_t layer) {
    return chain_rings(fields, RingChainer(bands, layer, fields.samples()), least_area);
  });
}

}  // namespace purnel
