#include "design/travel/find_travel.h"

#include <algorithm>
#include <cmath>

#include "base/hash.h"
#include "base/numbers.h"
#include "design/order/object_bounds.h"
#include "design/travel/find_route.h"
#include "design/travel/outline_travel.h"
#include "geom/polyline.h"
#include "geom/shapes.h"

namespace purnel {

namespace {

constexpr double longest_stitch = 30;
constexpr double inside_samples = 0.5;  // a unit of length

// How many threads a way may cross before it is refused.
constexpr std::size_t straight_crossings = 5;
constexpr std::size_t exposed_limit = 5;
constexpr std::size_t unsure_limit = 8;
constexpr std::size_t strict_limit = 7;

/// The needle points strictly between two others, in equal steps.
Polyline straight_split(Point from, Point to) {
  Polyline points;
  double steps = std::ceil(distance(from, to) / longest_stitch);
  for (double step = 1; step < steps; ++step) points.push_back(from + (to - from) * (step / steps));
  return points;
}

Polyline whole_way(Point from, std::span<const Point> between, Point to) {
  Polyline way{from};
  way.insert(way.end(), between.begin(), between.end());
  way.push_back(to);
  return way;
}

/// What is left of a way after its first stretch.
Polyline without_start(Polyline way, double stretch) {
  std::size_t first = 0;
  while (stretch > 0 && first + 1 < way.size()) {
    double step = distance(way[first], way[first + 1]);
    if (step > stretch) {
      way[first] = way[first] + (way[first + 1] - way[first]) * (stretch / step);
      break;
    }
    stretch -= step;
    ++first;
  }
  way.erase(way.begin(), way.begin() + static_cast<std::ptrdiff_t>(first));
  return way;
}

bool is_fill_or_unset(const DesignObject& object) {
  return object.params.kind.value_or(StitchKind::Fill) == StitchKind::Fill;
}

double pull_of_fill(const DesignObject& object, const PlanSettings& settings) {
  if (object.params.kind != StitchKind::Fill) return 0;
  return std::fmax(10 * object.params.pull.value_or(settings.fabric.fill_pull), 0);
}

Box box_of(const ObjectStitches& stitches, const Box& bounds) {
  return stitches.area && !stitches.area->rings.empty() ? box_around(stitches.area->rings) : bounds;
}

}  // namespace

TravelContext::TravelContext(const TravelPlan& plan, std::size_t position, const DesignObject& object,
                             const ObjectStitches& stitches)
    : plan_(plan),
      position_(position),
      object_(object),
      stitches_(stitches),
      is_satin_(object.params.kind == StitchKind::Satin),
      checks_crossings_(is_satin_ || is_fill_or_unset(object)),
      own_hides_(is_fill_or_unset(object) && plan.outlines.hides_thread(object)),
      own_margin_(pull_of_fill(object, plan.settings)),
      sewn_(box_of(stitches, plan.outlines.bounds(plan.order[position]))) {
  if (!is_satin_) return;
  analysis_ = stitches.analysis;
  if (!analysis_) analysis_ = std::make_shared<ObjectAnalysis>(analyse_object(object));
}

bool TravelContext::is_sewn(std::size_t part) const {
  return std::binary_search(sewn_parts_.begin(), sewn_parts_.end(), part);
}

void TravelContext::add_sewn_part(std::size_t part) {
  if (is_sewn(part)) return;
  sewn_parts_.insert(std::lower_bound(sewn_parts_.begin(), sewn_parts_.end(), part), part);
  hiding_.reset();
  surely_hiding_.reset();
}

const WindingIndex* TravelContext::own_index() {
  if (!stitches_.area) return nullptr;
  if (!own_index_) {
    const auto& [rings, rule] = *stitches_.area;
    if (own_margin_ > 0) {
      own_index_.emplace(offset_shape(rings, rule, 1 + own_margin_), FillRule::NonZero);
    } else {
      own_index_.emplace(rings, rule);
    }
  }
  return &*own_index_;
}

bool TravelContext::is_within_own_area(Point from, Point to) {
  const WindingIndex* own = own_index();
  if (!own) return false;
  double steps = std::fmax(std::ceil(distance(from, to) * inside_samples), 1);
  for (double step = 1; step < steps; ++step) {
    if (!own->contains(from + (to - from) * (step / steps))) return false;
  }
  return true;
}

std::optional<Polyline> TravelContext::along_outline(Point from, Point to) {
  if (!stitches_.area || !(settings().travel_limit > 0)) return std::nullopt;
  if (!own_outline_) {
    own_outline_ = offset_shape(stitches_.area->rings, stitches_.area->rule, -5);
    for (Polyline& ring : *own_outline_) {
      if (ring.size() > 2 && ring.back() != ring.front()) ring.push_back(ring.front());
    }
  }
  return outline_travel(*own_outline_, from, to, settings().travel_limit);
}

std::span<const ColouredArea> TravelContext::ground() {
  if (!ground_) {
    ground_.emplace();
    for (std::size_t place = position_; place-- > 0;) {
      std::size_t object = plan_.order[place];
      const DesignObject& sewn = plan_.outlines.objects()[object];
      if (sewn.params.kind == StitchKind::Skip) continue;
      if (const WindingIndex* index = plan_.outlines.index(object))
        ground_->push_back({index, sewn.thread_rgb});
    }
  }
  return *ground_;
}

TravelResult TravelContext::find_travel(Point from, Point to, bool trim_wanted, bool allow_own) {
  const PlanSettings& limits = settings();
  double gap = distance(from, to);
  if (trim_wanted) return {};
  if (gap <= limits.hop) return {.points = straight_split(from, to)};
  if (gap <= limits.direct_travel && is_within_own_area(from, to) &&
      (limits.over_sewn || sewn_.count_crossings(from, to) < straight_crossings)) {
    return {.points = straight_split(from, to)};
  }

  TravelResult result;
  if (limits.travel_limit > 0) {
    if (allow_own && stitches_.area) {
      result.kind = TravelKind::Outline;
      result.points = along_outline(from, to);
      if (result.points && checks_crossings_ && !limits.over_sewn && !sewn_.empty() &&
          exposed_crossings(whole_way(from, *result.points, to), [&] { return later_grid(from); }) >=
              exposed_limit) {
        result.points.reset();
      }
      if (result.points) return result;
    }
    result.kind = TravelKind::Grid;
    result.points = grid_route(from, to);
    if (result.points) return result;
  }
  if (gap <= limits.connect) {
    return {.points = straight_split(from, to), .shown = true, .kind = TravelKind::Straight};
  }
  if (limits.blend > 0 && gap <= std::fmax(limits.connect, limits.blend)) {
    if (std::optional<Polyline> route = blend_route(from, to, allow_own)) {
      std::vector<Polyline> legs;
      for (std::size_t i = 1; i < route->size(); ++i) legs.push_back({(*route)[i - 1], (*route)[i]});
      return {
          .points = travel_run_stitches(legs), .kind = TravelKind::Blend, .blend_route = std::move(*route)};
    }
  }
  return result;
}

std::optional<Polyline> TravelContext::grid_route(Point from, Point to) {
  Grids grids = this->grids(from);
  if (!grids.hidden) return std::nullopt;
  std::optional<Polyline> route =
      find_route(*grids.hidden, from, to, settings().travel_limit, settings().hop);
  if (route && crosses_too_much(from, *route, grids)) return std::nullopt;
  return route;
}

bool TravelContext::crosses_too_much(Point from, const Polyline& route, const Grids& grids) {
  if (sewn_.empty()) return false;
  Polyline way{from};
  way.insert(way.end(), route.begin(), route.end());
  auto surely_hidden = [&] { return grids.surely_hidden; };
  if (checks_crossings_ && !settings().over_sewn) {
    std::size_t exposed = is_satin_ ? exposed_crossings(without_start(way, settings().hop), surely_hidden)
                                    : exposed_crossings(way, [&] { return later_grid(from); });
    if (exposed >= exposed_limit) return true;
  }
  if (!is_satin_) return false;
  if (exposed_crossings(way, surely_hidden) >= unsure_limit) return true;
  return strict_crossings_ && sewn_.count_crossings(way) >= strict_limit;
}

std::size_t TravelContext::exposed_crossings(std::span<const Point> way,
                                             const std::function<RouteGrid*()>& grid) const {
  std::size_t exposed = 0;
  for (std::size_t i = 1; i < way.size(); ++i) {
    std::size_t crossed = sewn_.count_crossings(way[i - 1], way[i]);
    if (crossed == 0) continue;
    const RouteGrid* hidden = grid();
    if (!hidden || !hidden->is_inside((way[i - 1] + way[i]) / 2)) exposed += crossed;
  }
  return exposed;
}

TravelContext::Grids TravelContext::grids(Point from) {
  if (is_satin_) return satin_grids(from);
  std::optional<KeyedShape> own;
  if (own_hides_ && stitches_.area && !stitches_.area->rings.empty()) {
    const auto& [rings, rule] = *stitches_.area;
    if (!own_key_) own_key_ = shape_key(rings, rule);
    own = KeyedShape{{rings, rule}, *own_key_};
  }
  RouteGrid* grid = plan_.grids.grid(position_, own ? &*own : nullptr, {}, from);
  return {grid, grid};
}

TravelContext::Grids TravelContext::satin_grids(Point from) {
  const std::vector<AnalysedPart>& parts = analysis_->parts;
  std::vector<KeyedShape> bands;
  for (std::size_t i = 0; i < parts.size(); ++i) {
    if (parts[i].band && !is_sewn(i)) {
      bands.push_back({{std::span(&*parts[i].band, 1), FillRule::EvenOdd}, parts[i].band_key});
    }
  }
  auto grid_over = [&](std::optional<HidingParts>& hiding, bool with_fills) {
    if (!hiding) hiding = hiding_parts(with_fills);
    hiding->shape.shape.rings = hiding->rings;
    return plan_.grids.grid(position_, hiding->rings.empty() ? nullptr : &hiding->shape, bands, from);
  };
  Grids grids;
  grids.hidden = grids.surely_hidden = grid_over(hiding_, true);
  if (std::any_of(parts.begin(), parts.end(), [](const AnalysedPart& part) { return part.is_fill; })) {
    grids.surely_hidden = grid_over(surely_hiding_, false);
  }
  return grids;
}

TravelContext::HidingParts TravelContext::hiding_parts(bool with_fills) const {
  HidingParts hiding;
  Fingerprint key;
  const std::vector<AnalysedPart>& parts = analysis_->parts;
  for (std::size_t i = 0; i < parts.size(); ++i) {
    bool hides = parts[i].is_fill ? with_fills && plan_.outlines.is_dense(object_.params) : !is_sewn(i);
    if (!hides) continue;
    hiding.rings.insert(hiding.rings.end(), parts[i].outline.begin(), parts[i].outline.end());
    key.write_u64(parts[i].outline_key);
  }
  hiding.shape.key = key.finish();
  return hiding;
}

RouteGrid* TravelContext::later_grid(Point from) {
  if (!later_grid_) later_grid_ = plan_.grids.grid(position_, nullptr, {}, from);
  return *later_grid_;
}

std::optional<Polyline> TravelContext::blend_route(Point from, Point to, bool allow_own) {
  auto quarter = [](double value) { return to_count<std::int64_t>(std::round(4 * value)); };
  std::array<std::int64_t, 5> key{quarter(from.x), quarter(from.y), quarter(to.x), quarter(to.y), allow_own};
  auto known = blend_routes_.find(key);
  if (known != blend_routes_.end()) return known->second;

  if (allow_own && stitches_.area && !own_shape_index_) {
    own_shape_index_.emplace(stitches_.area->rings, stitches_.area->rule);
  }
  TravelGround under{.sewn = ground(),
                     .own_area = allow_own && own_shape_index_ ? &*own_shape_index_ : nullptr,
                     .cloth = settings().background,
                     .thread = object_.thread_rgb};
  double connect = settings().connect;
  double more_when_hidden = std::fmax(settings().blend - connect, 0);
  auto allowed = [=](double exposed) { return (1 - exposed) * more_when_hidden + connect; };
  std::optional<Polyline> route =
      find_blend_route(under, from, to, allowed, std::fmax(connect, settings().blend));
  blend_routes_.emplace(key, route);
  return route;
}

}  // namespace purnel
