#include "stitch/fill/guided/frame_rows.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "base/budget.h"
#include "geom/box.h"
#include "geom/ring.h"
#include "geom/segment.h"
#include "geom/winding.h"
#include "stitch/fill/guided/bending.h"
#include "stitch/fill/guided/guide_frame.h"
#include "stitch/fill/guided/strip_morph.h"

namespace purnel {

namespace {

// Curvature times distance from the guide says how far a place is on its way to the centre of a bend, and so
// by which share lengths shrink there. On the outer side it is negative.
constexpr double most_squeeze = 0.8;
constexpr double most_stretch = 0.8;
constexpr double crowded_squeeze = 0.25;

/// What a step along the outline may come to in the frame where it is squeezed most, and a little more.
constexpr double longest_leap = bending_step / (1 - most_squeeze) + 1;

/// What a point may be off by when it is carried into the frame and back, or round a ring.
constexpr double same_place = 1;

/// Of the stitch length: where stitches crowd, a shorter one is joined to the next.
constexpr double crowded_stitch = 0.35;
/// The cosine of a turn of 26°. Beyond it a point is a row's end, or shapes a bend, and must stay.
constexpr double straight_on = 0.9;

constexpr double steps_per_projection = 35;

bool folds_between(const GuideFrame& frame, Point from, Point to) {
  auto folds_at = [&](double along) {
    double curvature = frame.curvature_at(along);
    return curvature * from.y > most_squeeze || curvature * to.y > most_squeeze;
  };
  double start = std::min(from.x, to.x), span = std::abs(to.x - from.x);
  double samples = std::ceil(span / frame.step());
  for (double i = 0; i < samples; ++i) {
    if (folds_at(start + i * span / samples)) return true;
  }
  return folds_at(start + span);
}

/// Whether an edge in the frame stands for this edge of the outline. It doesn't where the projection has
/// found no foot, or has changed over to another stretch of the guide.
bool leads_back(const GuideFrame& frame, Segment in_frame, Segment edge) {
  return distance(frame.to_design(in_frame.to), edge.to) <= same_place &&
         distance(frame.to_design((in_frame.from + in_frame.to) / 2), (edge.from + edge.to) / 2) <=
             same_place;
}

/// Far out on the outer side of a corner a whole shape is a sliver in the frame: its rows are too short to be
/// sewn, or their pull takes them far past its edge.
bool is_blown_up(const GuideFrame& frame, Point place, Point point) {
  constexpr double usual_pull = 2, most_growth = 3;
  return std::ranges::any_of(std::array{-usual_pull, usual_pull}, [&](double along) {
    return distance(frame.to_design(place + Point{along, 0}), point) > most_growth * usual_pull;
  });
}

/// None when the ring would fold or tear, or wouldn't come back as it is.
std::optional<Ring> ring_in_frame(const GuideFrame& frame, const Ring& ring) {
  if (ring.empty()) return ring;
  spend(ring_length(ring) / bending_step * steps_per_projection + frame.total_length() / frame.step());
  Ring fine = bendable_ring(ring);
  Ring mapped{frame.guide_project(fine.front())};
  for (std::size_t i = 0; i < fine.size(); ++i) {
    Point point = fine[(i + 1) % fine.size()];
    Point before = mapped.back(), place = frame.guide_project(point, before.x);
    if (!(std::abs(place.x - before.x) <= longest_leap) || folds_between(frame, before, place) ||
        !leads_back(frame, {before, place}, {fine[i], point}) || is_blown_up(frame, place, point))
      return std::nullopt;
    mapped.push_back(place);
  }
  if (!(distance(mapped.back(), mapped.front()) <= same_place)) return std::nullopt;
  mapped.pop_back();
  return mapped;
}

/// Where the guide passes a shape twice, a hole may be measured from another stretch of it than the ring
/// around it. In the frame it then lies outside, and would be filled.
bool keeps_nesting(std::span<const Ring> rings, const Shape& mapped) {
  for (std::size_t outer = 0; outer < rings.size(); ++outer) {
    Box box = box_around(rings[outer]);
    spend(static_cast<double>(rings.size()) / 2);
    for (std::size_t inner = 0; inner < rings.size(); ++inner) {
      if (inner == outer || rings[inner].empty() || !holds(box, rings[inner].front())) continue;
      spend(static_cast<double>(mapped[outer].size()));
      Point place = mapped[inner].front();
      if (winding_number(rings[outer], rings[inner].front()) != 0 &&
          winding_number(mapped[outer], place) == 0 && distance_to_ring(place, mapped[outer]) > same_place)
        return false;
    }
  }
  return true;
}

/// By which share rows grow on the outer side of the bends.
double greatest_stretch(const GuideFrame& frame, const Shape& mapped) {
  double stretch = 0;
  for (const Ring& ring : mapped) {
    for (Point place : ring) stretch = std::max(stretch, -frame.curvature_at(place.x) * place.y);
  }
  return stretch < 1e-6 ? 0 : std::min(stretch, most_stretch);
}

std::vector<Polyline> rows_along_sides(Shape mapped, FillRule rule, const FillSettings& settings) {
  std::optional<StripMorph> morph = mapped.size() == 1 ? StripMorph::of(mapped[0]) : std::nullopt;
  if (!morph) return fill_rows(mapped, rule, settings).runs;
  for (Point& place : mapped[0]) place = morph->straighten(place);
  std::vector<Polyline> runs = fill_rows(mapped, rule, settings).runs;
  for (Polyline& run : runs) {
    for (Point& place : run) place = morph->restore(place);
  }
  return runs;
}

/// On the inner side of a bend stitches crowd: points that end one shorter than `shortest`, with the row
/// going straight on, are left out.
Polyline run_in_design(const GuideFrame& frame, const Polyline& run, double shortest) {
  Polyline points;
  points.reserve(run.size());
  for (std::size_t i = 0; i < run.size(); ++i) {
    Point point = frame.to_design(run[i]);
    bool is_crowded = i > 0 && i + 1 < run.size() && distance(points.back(), point) < shortest &&
                      frame.curvature_at(run[i].x) * run[i].y > crowded_squeeze;
    if (is_crowded &&
        dot(unit(point - points.back()), unit(frame.to_design(run[i + 1]) - point)) > straight_on)
      continue;
    points.push_back(point);
  }
  return points;
}

bool has_stitch_over(double longest, const Polyline& run) {
  auto is_over = [longest](Point from, Point to) { return distance(from, to) > longest; };
  return std::adjacent_find(run.begin(), run.end(), is_over) != run.end();
}

}  // namespace

std::optional<std::vector<Polyline>> guide_frame_rows(std::span<const Ring> rings, FillRule rule,
                                                      const FillSettings& settings,
                                                      std::span<const Point> guide, double angle_offset,
                                                      int smoothing_passes) {
  std::optional<GuideFrame> frame = GuideFrame::of(guide, smoothing_passes);
  if (!frame) return std::nullopt;
  Shape mapped;
  for (const Ring& ring : rings) {
    std::optional<Ring> in_frame = ring_in_frame(*frame, ring);
    if (!in_frame) return std::nullopt;
    mapped.push_back(std::move(*in_frame));
  }
  if (!keeps_nesting(rings, mapped)) return std::nullopt;

  bool is_along = angle_offset == 0;
  FillSettings in_frame = settings;
  in_frame.angle = angle_offset;
  in_frame.origin = frame->guide_project(settings.origin);
  if (is_along) in_frame.len /= greatest_stretch(*frame, mapped) * 0.5 + 1;
  std::vector<Polyline> runs =
      is_along ? rows_along_sides(std::move(mapped), rule, in_frame) : fill_rows(mapped, rule, in_frame).runs;

  double shortest = is_along ? crowded_stitch * settings.len : 0;
  double longest = std::max(settings.len, settings.spacing) * (1 + most_stretch) * 1.02 + 1;
  for (Polyline& run : runs) {
    run = run_in_design(*frame, run, shortest);
    if (has_stitch_over(longest, run)) return std::nullopt;
  }
  return runs;
}

}  // namespace purnel
