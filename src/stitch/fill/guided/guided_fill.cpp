/*
 * Tries ways to make rows follow a guide, from the closest to the plainest, and returns the first
 * that works. A lightly smoothed guide frame comes first, then the chord profile, then frames with
 * ever more smoothing, and at last straight rows by the chord.
 */
#include "stitch/fill/guided/guided_fill.h"

#include <cmath>
#include <numbers>

#include "stitch/fill/guided/bending.h"
#include "stitch/fill/guided/chord_profile.h"
#include "stitch/fill/guided/frame_rows.h"

namespace purnel {

namespace {

constexpr int light_smoothing = 2;
constexpr int stronger_smoothings[] = {12, 48, 160, 480, 1440};

std::vector<Polyline> chord_profile_rows(std::span<const Ring> rings, FillRule rule, FillSettings settings,
                                         const ChordProfile& profile) {
  Shape warped;
  for (const Ring& ring : rings) {
    // The ring gets its extra points before it is warped, since only points are moved and the
    // edges between them stay straight.
    for (Point& point : warped.emplace_back(bendable_ring(ring))) point = profile.warp(point);
  }
  // The origin moves with the shape, so the rows keep their place relative to it.
  settings.origin = profile.warp(settings.origin);
  std::vector<Polyline> runs = fill_rows(warped, rule, settings).runs;
  for (Polyline& run : runs) {
    for (Point& point : run) point = profile.unwarp(point);
  }
  return runs;
}

}  // namespace

std::vector<Polyline> guided_fill_rows(std::span<const Ring> rings, FillRule rule,
                                       const FillSettings& settings, std::span<const Point> guide,
                                       GuidedRows way) {
  double angle_offset = way == GuidedRows::Across ? std::numbers::pi / 2 : 0;
  if (auto runs = guide_frame_rows(rings, rule, settings, guide, angle_offset, light_smoothing)) {
    return std::move(*runs);
  }

  FillSettings by_chord = settings;
  Point chord = guide.empty() ? Point{} : guide.back() - guide.front();
  // A closed guide has no chord direction, so the angle from the settings stands. Warping leaves
  // the chord in its own direction, hence its angle is needed here, while guide_frame_rows
  // measures from the guide itself.
  if (length(chord) > 1e-6) by_chord.angle = std::atan2(chord.y, chord.x);
  by_chord.angle += angle_offset;
  if (std::optional<ChordProfile> profile = ChordProfile::of(guide)) {
    return chord_profile_rows(rings, rule, by_chord, *profile);
  }

  for (int passes : stronger_smoothings) {
    if (auto runs = guide_frame_rows(rings, rule, settings, guide, angle_offset, passes)) {
      return std::move(*runs);
    }
  }
  return fill_rows(rings, rule, by_chord).runs;
}

}  // namespace purnel
