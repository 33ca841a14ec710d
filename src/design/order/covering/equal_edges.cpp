#include "design/order/covering/equal_edges.h"

#include <algorithm>

#include "base/budget.h"
#include "design/objects/fault_note.h"
#include "geom/box.h"
#include "geom/polygons/shapes.h"
#include "geom/ring.h"
#include "params/threads/thread_width.h"

namespace purnel {

namespace {

/// Of the run's budget, and on top of it: what is left out saves more stitches than it costs.
constexpr double part_for_edges = 0.1;

/// Of all that is to be sewn. For less it isn't worth that the thread finds fewer ways to hide.
constexpr double part_worth_it = 0.05;

/// What shows by less of a fill is given up, half a thread.
constexpr double hair = thread_width / 2;

/// Whether more is left than what shows and a margin beside some of it. Along hairs it needs none.
bool reaches_under_equal_edges(const Shape& left, const Shape& shown, double margin) {
  constexpr double worth_it = 100, part_with_margin = 0.25;
  return shape_area(left) - shape_area(shown) > worth_it + part_with_margin * margin * outline_length(shown);
}

/// Narrow shapes on top aren't cut away.
Shape without_hairs_and_with_margin(const Shape& shown, double margin) {
  const Shape wide = offset_normalized(shown, -hair / 2);
  return offset_normalized(offset_normalized(wide, hair / 2 + half_narrowest_cut),
                           margin - half_narrowest_cut);
}

/// Without what is narrower than a margin. Thin lines would fall into pieces where only their sides show.
Shape wide_parts(const Shape& unseen, double margin) {
  constexpr double beyond_rounding = 0.5;
  const double half = 0.4 * margin;
  return offset_normalized(offset_normalized(unseen, -half), half + beyond_rounding);
}

/// What fills above have given up and nothing covers yet.
class Hairs {
 public:
  void add(const Shape& shape) {
    constexpr double crumb = 0.5;
    for (OverlayPolygon& area : overlay_normalized(shape))
      if (shape_area(area) > crumb) areas_.push_back(std::move(area));
  }

  Shape take(const Box& box) {
    spend(static_cast<double>(areas_.size()) / 4);
    Shape taken;
    std::erase_if(areas_, [&](const OverlayPolygon& area) {
      if (!overlap(box_around(area.front()), box)) return false;
      taken.insert(taken.end(), area.begin(), area.end());
      return true;
    });
    return taken;
  }

 private:
  std::vector<OverlayPolygon> areas_;
};

}  // namespace

void leave_out_equal_edges(const std::vector<DesignObject>& objects, std::span<const std::size_t> layers,
                           const std::vector<bool>& left_out, std::span<const std::optional<Shape>> shown,
                           double margin, std::vector<CutOutline>& cuts) {
  Hairs hairs;
  double area = 0, most_saved = 0, saved = 0;
  for (std::size_t place = 0; place < shown.size(); ++place) {
    const std::optional<ObjectOutline>& left = cuts[layers[place]].left;
    const double to_sew = shape_area(left ? left->rings : objects[layers[place]].outline.rings);
    area += to_sew;
    if (left && shown[place]) most_saved += std::max(0.0, to_sew - shape_area(*shown[place]));
  }
  if (most_saved < part_worth_it * area) return;
  std::vector<Shape> sewn(shown.size());
  auto leave_out = [&](std::size_t place) {
    const std::optional<ObjectOutline>& left = cuts[layers[place]].left;
    const ObjectOutline& own = objects[layers[place]].outline;
    if (!left || !shown[place] || left_out[layers[place]]) return;
    if (left->rings.empty()) return hairs.add(*shown[place]);
    Shape open = hairs.take(box_around(box_around(own.rings), box_around(left->rings)));
    if (open.empty() && !reaches_under_equal_edges(left->rings, *shown[place], margin)) return;

    // It may have been given more than its own.
    const Shape whole = union_filled_shapes(
        std::vector<FilledShape>{{own.rings, own.fill_rule}, {left->rings, left->fill_rule}});
    open = union_shapes(std::vector{open, *shown[place]});
    const Shape to_cover = intersect_shapes(whole, FillRule::NonZero, open);
    Shape needed =
        intersect_shapes(whole, FillRule::NonZero, without_hairs_and_with_margin(to_cover, margin));
    const Shape unseen = wide_parts(subtract_shapes(left->rings, left->fill_rule, needed), margin);
    sewn[place] =
        union_shapes(std::vector{std::move(needed), subtract_shapes(left->rings, left->fill_rule, unseen)});
    saved += shape_area(left->rings) - shape_area(sewn[place]);
    hairs.add(subtract_shapes(open, FillRule::NonZero, sewn[place]));
  };
  try {
    Budget effort = Budget::trial(part_for_edges);
    for (std::size_t place = shown.size(); place-- > 0;) unless_it_fails([&] { leave_out(place); });
  } catch (const OverBudget&) {
    return;
  }
  if (saved < part_worth_it * area) return;
  for (std::size_t place = 0; place < sewn.size(); ++place)
    if (!sewn[place].empty()) cuts[layers[place]].left->rings = std::move(sewn[place]);
}

}  // namespace purnel
