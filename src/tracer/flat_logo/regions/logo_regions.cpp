#include "tracer/flat_logo/regions/logo_regions.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <functional>
#include <numeric>
#include <optional>

#include "base/numbers.h"
#include "tracer/curves/chains.h"
#include "tracer/curves/restore.h"
#include "tracer/flat_logo/regions/holes.h"
#include "tracer/flat_logo/regions/specks.h"
#include "tracer/flat_logo/regions/zero_lines.h"
#include "tracer/letters.h"
#include "tracer/trace_error.h"
#include "tracer/tuning.h"

namespace purnel {

namespace {

constexpr std::size_t most_rings_a_layer = 20'000;

/// Lengths in cells. The stairs of hard edges need more smoothing and more room.
TraceTuning outline_tuning(const TraceOptions& options, bool hard_edged) {
  TraceTuning tuning;
  tuning.resample_step = 0.12;
  tuning.smoothing = hard_edged ? 0.9 : 0.5;
  tuning.break_angle = 90 - 55 * share_of_percent(options.fidelity, 0.5);
  tuning.fit_tolerance =
      (0.2 * (1 - share_of_percent(options.path_detail, 0.6)) + 0.04) * (hard_edged ? 2.5 : 1);
  tuning.line_deviation = hard_edged ? 0.396 : 0.22;
  tuning.arc_deviation = hard_edged ? 0.45 : 0.25;
  tuning.check_step = 0.03;
  tuning.primitives = options.corners;
  tuning.arcs = true;
  return tuning;
}

/// Where white is traced too, a hole needn't be cut, for whatever fills it is a region on top. But nothing is
/// laid on top where the sheet shows, so the holes with more of it than a speck, or little else, are cut.
void drop_covered_holes(std::vector<ZeroLine>& rings, const TransparentCells& transparent,
                        double least_area) {
  std::erase_if(rings, [&](const ZeroLine& ring) {
    return ring.is_hole &&
           static_cast<double>(transparent.count_inside(ring.points)) <= std::min(least_area, ring.area / 2);
  });
}

/// Moves a ring outwards by a hair where another colour lies beside it, so that no seam opens between the
/// two.
Ring nudged(const RawRegion& region, const LogoCoverage& coverage) {
  constexpr double probe_distance = 0.45, overlap = 0.06;
  const Ring& ring = region.outer.points;
  if (coverage.layers.is_background(region.layer)) return ring;
  auto is_other_colour = [&](Point probe) {
    const auto x = to_count<std::size_t>(probe.x), y = to_count<std::size_t>(probe.y);
    if (probe.x < 0 || probe.y < 0 || x >= coverage.grid.width || y >= coverage.grid.height) return false;
    const std::size_t layer = coverage.layer_map[y * coverage.grid.width + x];
    return layer < coverage.layers.colours && layer != region.layer;
  };
  Ring moved = ring;
  for (std::size_t i = 0; i < ring.size(); ++i) {
    const Point along = unit(ring[i + 1 < ring.size() ? i + 1 : 0] - ring[i > 0 ? i - 1 : ring.size() - 1]);
    const Point outwards = {-along.y, along.x};
    if (is_other_colour(ring[i] + probe_distance * outwards)) moved[i] += overlap * outwards;
  }
  return moved;
}

/// The last cell of a line may be narrower than the others.
double cells_to_pixels(double place, std::size_t cell_count, std::size_t side, std::size_t pixel_count) {
  const auto last = static_cast<double>(cell_count - 1), scale = static_cast<double>(side);
  if (place <= last) return scale * place;
  return scale * last + (place - last) * (static_cast<double>(pixel_count) - scale * last);
}

class RegionFitter {
 public:
  RegionFitter(const LogoCoverage& coverage, const CellScale& scale, const TraceOptions& options)
      : coverage_(coverage), scale_(scale), tuning_(outline_tuning(options, coverage.hard_edged)) {}

  /// Without subpaths when its outer ring gives none.
  LogoShape fit(const RawRegion& region) const {
    LogoShape shape = {{}, region.layer, region.outer.area};
    if (!add_ring(nudged(region, coverage_), shape)) return shape;
    for (const Ring& hole : region.holes) add_ring(hole, shape);
    return shape;
  }

 private:
  bool add_ring(const Ring& ring, LogoShape& shape) const {
    RestoreStats unread;
    const std::optional<std::vector<FitCubic>> cubics = restore_ring(ring, tuning_, unread);
    if (!cubics) return false;
    GeomSubpath subpath = subpath_from_cubics(*cubics);
    if (!(std::abs(subpath.signed_area()) >= 1e-6)) return false;
    shape.subpaths.push_back(std::move(subpath));
    return true;
  }

  Point to_pixels(Point place) const {
    return {cells_to_pixels(place.x, coverage_.grid.width, scale_.side, scale_.picture.width),
            cells_to_pixels(place.y, coverage_.grid.height, scale_.side, scale_.picture.height)};
  }

  GeomSubpath subpath_from_cubics(const std::vector<FitCubic>& cubics) const {
    std::vector<GeomNode> nodes;
    for (std::size_t i = 0; i < cubics.size(); ++i) {
      const FitCubic& arriving = cubics[i > 0 ? i - 1 : cubics.size() - 1];
      GeomNode node = {to_pixels(cubics[i].start), to_pixels(arriving.control2),
                       to_pixels(cubics[i].control1)};
      node.kind = kind_by_handles(node);
      nodes.push_back(node);
    }
    return GeomSubpath::from_nodes(std::move(nodes), true);
  }

  const LogoCoverage& coverage_;
  CellScale scale_;
  TraceTuning tuning_;
};

std::vector<RawRegion> find_regions(LogoCoverage& coverage, const CellScale& scale,
                                    const TraceOptions& options, std::size_t max_anchors) {
  const LogoLayers& layers = coverage.layers;
  const bool traces_white = layers.has_background && !options.use_background;
  const double least_area =
      std::max(options.speck_area / 10.0 / static_cast<double>(scale.side * scale.side), 0.3);
  std::vector<std::vector<ZeroLine>> rings =
      find_zero_lines(LayerFields(std::move(coverage.planes), coverage.grid, layers.transparent()),
                      layers.colours + (traces_white ? 1 : 0), least_share_of_speck * least_area);
  drop_specks(rings, coverage, least_area);

  const TransparentCells transparent(coverage);
  std::vector<RawRegion> regions;
  for (std::size_t layer = 0; layer < rings.size(); ++layer) {
    if (traces_white) drop_covered_holes(rings[layer], transparent, least_area);
    if (rings[layer].size() > most_rings_a_layer) throw TraceError::too_many_anchors(max_anchors);
    std::ranges::move(assign_holes(layer, std::move(rings[layer])), std::back_inserter(regions));
  }
  return regions;
}

}  // namespace

std::vector<LogoShape> trace_logo_regions(LogoCoverage coverage, const CellScale& scale,
                                          const TraceOptions& options, std::size_t max_anchors) {
  const std::vector<RawRegion> regions = find_regions(coverage, scale, options, max_anchors);

  // The longest outlines are begun first, so that no core is left alone with one at the end.
  std::vector<std::size_t> order(regions.size());
  std::iota(order.begin(), order.end(), 0);
  std::ranges::sort(order, std::greater(), [&](std::size_t i) { return regions[i].outer.points.size(); });

  const RegionFitter fitter(coverage, scale, options);
  std::vector<LogoShape> shapes(regions.size());
  std::atomic<std::size_t> anchors = 0;
  parallel_for(order.size(), [&](std::size_t turn) {
    const LogoShape& shape = shapes[order[turn]] = fitter.fit(regions[order[turn]]);
    for (const GeomSubpath& subpath : shape.subpaths) {
      if ((anchors += subpath.node_count()) > max_anchors) throw TraceError::too_many_anchors(max_anchors);
    }
  });
  std::erase_if(shapes, [](const LogoShape& shape) { return shape.subpaths.empty(); });
  return shapes;
}

}  // namespace purnel
