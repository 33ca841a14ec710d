/*
 * Moves shapes ahead of the outlines that cover their edge. Decisions are only noted as turns,
 * keyed by an object's place, and carried out together when sorting. Turns compare by node first,
 * then by place. Sorting gives out the places anew, so all turns have to be noted before it.
 */
#include "document/reading/looks/colours/shade_order.h"

#include <algorithm>
#include <functional>
#include <ranges>

#include "base/budget.h"
#include "geom/polyline.h"
#include "geom/ring.h"

namespace purnel {

namespace {

/// Some dozen places, evenly along the edge of an area.
Polyline edge_places(const Shape& area) {
  constexpr double pieces = 32;
  double spacing = outline_length(area) / pieces;
  Polyline places;
  for (Ring ring : area) {
    // Closes the ring, so that the stretch from its last point to its first gets places too.
    ring.push_back(ring.front());
    for (const PathSample& sample : resample_polyline(ring, spacing)) places.push_back(sample.point);
  }
  return places;
}

/// A line that only crosses the area lies on less of its edge.
bool covers_edge(Ground::Layer& line, const Polyline& edge) {
  constexpr std::ptrdiff_t least_share = 8;
  spend(static_cast<double>(edge.size()));
  auto covered = std::ranges::count_if(edge, [&](Point place) { return line.holds(place); });
  // Of 32 places along the edge, 4 under the line are enough.
  return least_share * covered >= std::ssize(edge);
}

}  // namespace

void ShadeOrder::put_under_outline(const DesignObject& shape, const std::vector<const DesignObject*>& grounds,
                                   const std::vector<Ground::Layer*>& under) {
  if (!shape.outline.is_area()) return;
  std::vector<Turn> areas;
  for (const DesignObject* ground : grounds) {
    if (ground && ground->outline.is_area()) areas.push_back(turn_of(*ground));
  }
  // At least half of the grounds must be areas, and a null one counts against that: 4 of 10 are
  // too few.
  if (areas.empty() || 2 * areas.size() < grounds.size()) return;
  // What only its fringe lies on may come after it.
  std::ranges::sort(areas, std::greater());
  // The latest turns come first, so of 64 areas the top two are skipped, while below 32 the
  // topmost itself counts.
  Turn shaded = areas[areas.size() / 32];

  const Polyline edge = edge_places(shape.outline.rings);
  auto is_outline = [&](Ground::Layer* layer) {
    const DesignObject& line = layer->object();
    return !line.outline.is_area() && turn_of(line) > shaded && covers_edge(*layer, edge);
  };
  // Searched from the end, so of several outlines the last in `under` is taken.
  auto first = std::ranges::find_if(std::views::reverse(under), is_outline);
  if (first == under.rend()) return;
  put_under(shape, (*first)->object());
}

void ShadeOrder::put_under(const DesignObject& shape, const DesignObject& other) {
  // Asks for the other's turn, not its source, so that a shape also goes ahead of one that was
  // itself moved. From {5, 12} it gets {5, 11}.
  auto [node, place] = turn_of(other);
  turns_[shape.source.place] = {node, place - 1};
}

void ShadeOrder::sort(std::vector<DesignObject>& objects) const {
  auto turn = [&](const DesignObject& object) { return turn_of(object); };
  if (std::ranges::is_sorted(objects, {}, turn)) return;
  // Places belong to positions in the list: objects at 3, 4 and 5 are still numbered so after
  // sorting. They are written back only afterwards, since turns are looked up by the old ones.
  std::vector<std::uint32_t> places;
  for (const DesignObject& object : objects) places.push_back(object.source.place);
  std::ranges::stable_sort(objects, {}, turn);
  for (std::size_t i = 0; i < places.size(); ++i) objects[i].source.place = places[i];
}

ShadeOrder::Turn ShadeOrder::turn_of(const DesignObject& object) const {
  auto moved = turns_.find(object.source.place);
  return moved == turns_.end() ? Turn{object.source.node, object.source.place} : moved->second;
}

}  // namespace purnel
