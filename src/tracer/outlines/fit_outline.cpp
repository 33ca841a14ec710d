#include "tracer/outlines/fit_outline.h"

#include <cmath>
#include <limits>

#include "geom/box.h"
#include "tracer/curves/chains.h"
#include "tracer/curves/fit_edges.h"
#include "tracer/outlines/subpixel_edges.h"

namespace purnel {
namespace {

/// In pixels.
constexpr double soft_smoothing = 4;

/// The steps of a hard edge are not the drawing's: the curve may pass them more freely.
void loosen_for_steps(TraceTuning& tuning) {
  tuning.fit_tolerance *= 2.5;
  tuning.line_deviation *= 1.8;
  tuning.arc_deviation *= 1.8;
  tuning.smoothing = 0.9;
}

/// A soft edge has no corners, and is smoothed as far as it can be without shrinking a small ring away.
void loosen_for_blur(TraceTuning& tuning, const EdgePiece& piece) {
  tuning.smoothing = soft_smoothing;
  if (piece.closed) {
    Box box = box_around(piece.points);
    tuning.smoothing = std::fmin(std::fmin(box.max.x - box.min.x, box.max.y - box.min.y) / 8, soft_smoothing);
  }
  tuning.exact_smoothing = true;
  tuning.break_angle = std::numeric_limits<double>::infinity();
  tuning.corners.reset();
  tuning.fit_tolerance = std::fmax(tuning.fit_tolerance, 0.5);
}

CubicChain fit_edge_piece(const EdgePiece& piece, TraceTuning tuning) {
  if (piece.on_grid) loosen_for_steps(tuning);
  if (piece.soft) loosen_for_blur(tuning, piece);
  return piece.closed ? fit_closed_ring(piece.points, tuning).value_or(CubicChain{})
                      : fit_open_polyline(piece.points, tuning, true);
}

double area_of(const GeomSubpath& subpath) {
  CubicChain chain;
  for (std::size_t i = 0; i < subpath.segment_count(); ++i) chain.push_back(subpath.segment(i));
  return chain_area(chain, subpath.node(0).point);
}

}  // namespace

std::optional<FittedOutline> fit_outline(const LayerContext& context, const PixelRing& ring,
                                         bool skip_area_check) {
  CubicChain chain;
  bool on_grid = false;
  for (const EdgePiece& piece : subpixel_edges(context, ring)) {
    CubicChain fitted = fit_edge_piece(piece, context.tuning);
    chain.insert(chain.end(), fitted.begin(), fitted.end());
    on_grid |= piece.on_grid;
  }
  std::optional<GeomSubpath> subpath = segments_to_subpath(chain, true);
  if (!subpath || (!skip_area_check && std::abs(area_of(*subpath)) < 1e-6)) return std::nullopt;
  return FittedOutline{std::move(*subpath), on_grid};
}

}  // namespace purnel
