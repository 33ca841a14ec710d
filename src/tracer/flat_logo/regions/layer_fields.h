#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "geom/point.h"
#include "tracer/flat_logo/regions/coverage.h"
#include "tracer/flat_logo/regions/spline_field.h"

namespace purnel {

/// Which layer is the strongest at a place between the cells, and by how much?
///
/// The places are the samples of a grid 2 to 8 times as fine as the cells. It reaches three cells beyond the
/// picture, where the empty sheet wins, so that every outline closes.
class LayerFields {
 public:
  static constexpr std::uint8_t tie = 0xff;

  /// A cell's weights add up to 1.
  LayerFields(std::vector<CellPlane> planes, PixelGrid cells, std::size_t transparent);

  PixelGrid samples() const { return {across_.size(), down_.size()}; }
  std::size_t factor() const { return factor_; }

  /// A place between the samples in the units of the picture's cells.
  Point to_cells(Point place) const;

  /// The layer's coverage less that of the strongest other one: positive inside its regions.
  float margin(std::size_t layer, std::size_t x, std::size_t y) const;

  /// For each sample of a row the layer with a positive margin, or `tie`.
  void find_winners(std::size_t y, std::span<std::uint8_t> winners) const;

 private:
  /// A bit for each layer.
  using LayerSet = std::uint16_t;

  void find_contenders(PixelGrid padded);
  LayerSet contenders(const Tap& across, const Tap& down) const {
    return contenders_[down.interval * interval_starts_.size() + across.interval];
  }
  void settle_contest(LayerSet layers, std::size_t from, std::size_t to, std::size_t y,
                      std::span<std::uint8_t> winners) const;

  std::size_t factor_;
  std::vector<SplineField> fields_;
  std::vector<Tap> across_, down_;
  /// The first sample of each interval of a row, and the row's end.
  std::vector<std::size_t> interval_starts_;

  /// The strongest layer has at least an even share, so one that stays under this can't be it.
  float contender_floor_;
  /// For each patch between four cell centres, the layers that may reach the floor. Away from edges it is
  /// one.
  LargeList<LayerSet> contenders_;
};

}  // namespace purnel
