#include "tracer/flat_logo/regions/layer_fields.h"

#include <algorithm>
#include <bit>

namespace purnel {

namespace {

constexpr std::size_t border = 3;
constexpr std::size_t sample_budget = 6'000'000;
constexpr std::size_t least_factor = 2, greatest_factor = 8;

PixelGrid with_border(PixelGrid cells) {
  return {cells.width + 2 * border, cells.height + 2 * border};
}

std::size_t supersampling_factor(PixelGrid padded) {
  std::size_t factor = greatest_factor;
  while (factor > least_factor && factor * factor * padded.width * padded.height > sample_budget) --factor;
  return factor;
}

/// Takes the plane over, so that its memory is free for the next one.
LargeList<double> padded_plane(const CellPlane plane, PixelGrid cells, double outside) {
  const PixelGrid padded = with_border(cells);
  LargeList<double> values(padded.width * padded.height, outside);
  for (std::size_t y = 0; y < cells.height; ++y) {
    std::copy_n(&plane[y * cells.width], cells.width, &values[(y + border) * padded.width + border]);
  }
  return values;
}

template <class Visit>
void for_each_layer(unsigned layers, Visit&& visit) {
  for (; layers != 0; layers &= layers - 1) visit(static_cast<std::uint8_t>(std::countr_zero(layers)));
}

}  // namespace

LayerFields::LayerFields(std::vector<CellPlane> planes, PixelGrid cells, std::size_t transparent)
    : factor_(supersampling_factor(with_border(cells))),
      contender_floor_(0.9F / static_cast<float>(planes.size())) {
  const PixelGrid padded = with_border(cells);
  fields_ = parallel_map(planes.size(), [&](std::size_t layer) {
    return SplineField(padded_plane(std::move(planes[layer]), cells, layer == transparent ? 1 : 0), padded);
  });
  across_ = bspline_taps(padded.width, factor_);
  down_ = bspline_taps(padded.height, factor_);
  for (std::size_t x = 0; x < across_.size(); ++x) {
    if (across_[x].interval == interval_starts_.size()) interval_starts_.push_back(x);
  }
  interval_starts_.push_back(across_.size());
  find_contenders(padded);
}

void LayerFields::find_contenders(PixelGrid padded) {
  LargeList<LayerSet> strong(padded.width * padded.height);
  parallel_for(padded.height, [&](std::size_t y) {
    for (std::size_t layer = 0; layer < fields_.size(); ++layer) {
      const std::span<const double> coefficients = fields_[layer].coefficients();
      for (std::size_t cell = y * padded.width; cell < (y + 1) * padded.width; ++cell) {
        strong[cell] |= static_cast<LayerSet>((coefficients[cell] >= contender_floor_) << layer);
      }
    }
  });

  const std::size_t row_length = interval_starts_.size();
  contenders_.resize(row_length * (padded.height + 1));
  parallel_for(padded.height + 1, [&](std::size_t row) {
    std::vector<LayerSet> columns(padded.width);
    for (std::size_t y : std::ranges::lower_bound(down_, row, {}, &Tap::interval)->cells) {
      for (std::size_t x = 0; x < padded.width; ++x) columns[x] |= strong[y * padded.width + x];
    }
    for (std::size_t interval = 0; interval + 1 < row_length; ++interval) {
      for (std::size_t x : across_[interval_starts_[interval]].cells) {
        contenders_[row * row_length + interval] |= columns[x];
      }
    }
  });
}

Point LayerFields::to_cells(Point place) const {
  return (place + Point{0.5, 0.5}) / static_cast<double>(factor_) - Point{border, border};
}

float LayerFields::margin(std::size_t layer, std::size_t x, std::size_t y) const {
  const Tap &across = across_[x], &down = down_[y];
  auto strongest_other = [&](unsigned layers) {
    float strongest = 0;
    for_each_layer(layers & ~(1U << layer), [&](std::size_t other) {
      strongest = std::max(strongest, fields_[other].at(across, down));
    });
    return strongest;
  };
  float rival = strongest_other(contenders(across, down));
  if (rival < contender_floor_) rival = strongest_other((1U << fields_.size()) - 1);
  return fields_[layer].at(across, down) - rival;
}

void LayerFields::settle_contest(LayerSet layers, std::size_t from, std::size_t to, std::size_t y,
                                 std::span<std::uint8_t> winners) const {
  std::array<float, greatest_factor> best;
  best.fill(-1);
  for_each_layer(layers, [&](std::uint8_t layer) {
    const std::array<double, 4> columns = fields_[layer].columns(across_[from], down_[y]);
    for (std::size_t x = from; x < to; ++x) {
      const float value = SplineField::value_in(columns, across_[x]);
      if (value < best[x - from]) continue;
      winners[x] = value == best[x - from] ? tie : layer;
      best[x - from] = value;
    }
  });
}

void LayerFields::find_winners(std::size_t y, std::span<std::uint8_t> winners) const {
  const std::size_t intervals = interval_starts_.size() - 1;
  const LayerSet* row = &contenders_[down_[y].interval * interval_starts_.size()];
  for (std::size_t interval = 0; interval < intervals;) {
    const LayerSet layers = row[interval];
    const std::size_t from = interval_starts_[interval++];
    if ((layers & (layers - 1)) != 0) {
      settle_contest(layers, from, interval_starts_[interval], y, winners);
      continue;
    }
    while (interval < intervals && row[interval] == layers) ++interval;
    std::ranges::fill(winners.subspan(from, interval_starts_[interval] - from),
                      static_cast<std::uint8_t>(std::countr_zero(layers)));
  }
}

}  // namespace purnel
