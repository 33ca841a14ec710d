#include "design/objects/object_analysis.h"

#include <algorithm>
#include <cmath>

#include "design/objects/kinds/satin_object.h"
#include "geom/ring.h"
#include "stitch/satin/column/rungs.h"

namespace purnel {

namespace {

constexpr double narrowest_band = 6;
constexpr double thinnest_rung = 0.5;

/// Thread can lie under a column that is too narrow to have an inside of its own.
std::optional<Ring> widened_band(const Column& column) {
  if (column.closed) return std::nullopt;
  std::vector<Rung> rungs = sample_rungs(column, 5);
  auto width = [](const Rung& rung) { return distance(rung.a, rung.b); };
  if (std::none_of(rungs.begin(), rungs.end(),
                   [&](const Rung& rung) { return width(rung) < narrowest_band; })) {
    return std::nullopt;
  }
  for (Rung& rung : rungs) {
    if (!(width(rung) >= thinnest_rung && width(rung) < narrowest_band)) continue;
    Point centre = rung.a + (rung.b - rung.a) / 2;
    Point half = (rung.a - rung.b) / width(rung) * (narrowest_band / 2);
    rung = {centre + half, centre - half};
  }
  Ring band;
  for (const Rung& rung : rungs) band.push_back(rung.a);
  for (std::size_t i = rungs.size(); i-- > 0;) band.push_back(rungs[i].b);
  return band;
}

/// The largest ring runs one way round and all others the other.
Shape oriented(Shape rings) {
  std::size_t largest = 0;
  std::vector<double> areas;
  for (const Ring& ring : rings) {
    areas.push_back(signed_area(ring));
    if (std::abs(areas.back()) >= std::abs(areas[largest])) largest = areas.size() - 1;
  }
  for (std::size_t i = 0; i < rings.size(); ++i) {
    bool is_outer = areas[i] > 0;
    if (is_outer != (i == largest)) std::reverse(rings[i].begin(), rings[i].end());
  }
  return rings;
}

/// The rails of a ring column run the same way. Turned against each other they bound what lies between them,
/// also where the column crosses itself: there the areas of the rails cancel, and neither is the outer one.
Shape ring_between_rails(const Column& column) {
  Shape rails = column_outline(column);
  bool is_turned = signed_area(rails[0]) < signed_area(rails[1]);
  std::reverse(rails[is_turned ? 0 : 1].begin(), rails[is_turned ? 0 : 1].end());
  return rails;
}

AnalysedPart analysed(const SatinPart& part) {
  AnalysedPart result;
  if (const auto* fill = std::get_if<SatinFill>(&part)) {
    result.is_fill = true;
    result.outline = oriented(fill->rings);
  } else {
    const Column& column = std::get<SatinColumn>(part).column;
    result.outline = column.closed ? ring_between_rails(column) : oriented(column_outline(column));
    result.band = widened_band(column);
  }
  return result;
}

}  // namespace

ObjectAnalysis analyse_object(const DesignObject& object, const PlanSettings& settings) {
  ObjectAnalysis analysis;
  analysis.satin = satin_parts(object);
  for (const SatinPart& part : analysis.satin) {
    analysis.parts.push_back(analysed(part));
    analysis.parts.back().spacing = sewn_spacing(object, settings, part);
  }
  return analysis;
}

}  // namespace purnel
