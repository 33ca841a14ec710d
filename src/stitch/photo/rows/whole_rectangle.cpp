/*
 * Sews all rows as one run, every second one reversed so that each starts on the side where the
 * last ended. The way between them follows the border: `Border` turns points into distances round
 * it, picks the shorter way and names the corners to pass, so the thread doesn't cut across a
 * corner.
 */
#include <algorithm>
#include <utility>

#include "geom/polyline.h"
#include "stitch/photo/rows/laid_rows.h"
#include "stitch/photo/rows/zigzag.h"

namespace purnel {

namespace {

constexpr double hair = 1e-6;

/// The rectangle's border, measured clockwise from the top left corner.
struct Border {
  double width, height;

  double position_of(Point point) const {
    // Expects a point on the border. On 100 × 75 mm, (100, 30) lies at 130, (40, 75) at 60 + 175 =
    // 235 and (0, 25) at 50 + 275 = 325.
    if (point.y <= hair) return point.x;
    if (point.x >= width - hair) return width + point.y;
    if (point.y >= height - hair) return (width - point.x) + (width + height);
    return (height - point.y) + (2 * width + height);
  }

  /// Those on the shorter way round, in the order in which it meets them.
  std::vector<Point> corners_between(Point from, Point to) const {
    const double round = 2 * (width + height), start = position_of(from);
    const double clockwise = within_turn(position_of(to) - start, round);
    const bool backwards = round - clockwise < clockwise;
    auto way_to = [&](Point corner) {
      return within_turn(backwards ? start - position_of(corner) : position_of(corner) - start, round);
    };
    std::vector<Point> corners{{0, 0}, {width, 0}, {width, height}, {0, height}};
    std::erase_if(corners, [&](Point corner) {
      // Corners at either end are dropped, since the run stands there already or gets there
      // anyway.
      return way_to(corner) <= hair || way_to(corner) >= std::min(clockwise, round - clockwise) - hair;
    });
    std::ranges::sort(corners, {}, way_to);
    return corners;
  }
};

}  // namespace

LaidRows sew_whole_rectangle(const RowContext& context, std::span<const PhotoRow> rows) {
  const Border border{context.map.width_mm, context.map.height_mm};
  LaidRows laid{{Polyline()}, rows.size()};
  Polyline& run = laid.runs.front();
  for (std::size_t i = 0; i < rows.size(); ++i) {
    Polyline points = sew_row_piece(context, rows[i]);
    if (i % 2 == 1) std::ranges::reverse(points);
    if (run.empty()) run.push_back(points.front());
    for (Point corner : border.corners_between(run.back(), points.front()))
      run_straight_to(context, run, corner);
    run_straight_to(context, run, points.front());
    // The first point is left out because the run has just reached it.
    run.insert(run.end(), points.begin() + 1, points.end());
    check_stitch_limit(run.size());
  }
  return laid;
}

}  // namespace purnel
