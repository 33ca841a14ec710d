#include "design/travel/column_travel.h"

#include <cmath>

#include "design/objects/sewn_outline.h"
#include "design/travel/nearby/shape_index.h"
#include "design/travel/segments.h"

namespace purnel {

namespace {

constexpr double longest_line = 80;
constexpr double beside_column = 3;
constexpr std::size_t most_crossings = 7;

/// The object's part that holds its column number `ordinal`.
std::optional<std::size_t> part_of_column(const ObjectAnalysis& analysis, std::size_t ordinal) {
  for (std::size_t part = 0; part < analysis.parts.size(); ++part) {
    if (analysis.parts[part].is_fill) continue;
    if (ordinal == 0) return part;
    --ordinal;
  }
  return std::nullopt;
}

}  // namespace

PiecePrep simplify_travel(const TravelContext& context, std::span<const Point> points,
                          const StitchPiece& piece, bool is_last_group, bool is_section_end) {
  PiecePrep prep;
  if (points.size() >= 2 && piece.direction && context.is_satin()) {
    prep.unsewn_part = part_of_column(*context.analysis(), piece.part);
    if (prep.unsewn_part && context.is_sewn(*prep.unsewn_part)) prep.unsewn_part.reset();
  }
  if (context.checks_crossings() && (is_last_group || is_section_end))
    prep.segments = straight_segments(points);
  prep.strict = context.is_satin() && (!is_last_group || is_section_end);
  return prep;
}

std::optional<Polyline> straight_travel_split(TravelContext& context, Point from, Point to,
                                              std::size_t part) {
  if (!context.is_satin() || !(context.settings().travel_limit > 0)) return std::nullopt;
  double gap = distance(from, to);
  const AnalysedPart& cover = context.analysis()->parts.at(part);
  if (!(gap <= longest_line) || !is_dense(cover) || context.ties_dot(from, {}, to)) return std::nullopt;

  ShapeIndex column({cover.outline, FillRule::EvenOdd});
  double steps = std::fmax(std::ceil(gap * 0.5), 1);
  auto sample = [&](double step) { return from + (to - from) * (step / steps); };
  double landing = 0;
  while (landing <= steps && !column.is_near(sample(landing), beside_column)) ++landing;
  if (landing > steps || landing * gap / steps > context.settings().hop) return std::nullopt;
  for (double step = landing; step <= steps; ++step) {
    if (!column.is_near(sample(step), beside_column)) return std::nullopt;
  }
  if (context.sewn().count_crossings(from, sample(landing)) > most_crossings) return std::nullopt;

  return straight_split(from, to);
}

}  // namespace purnel
