#include "import/tracing/letter_joins.h"

#include <algorithm>
#include <cmath>

#include "base/median.h"
#include "geom/box.h"
#include "geom/polyline.h"

namespace purnel {

namespace {

using Letter = std::vector<Polyline>;

double height(const Letter& letter) {
  return box_size(box_around(letter)).y;
}

/// The points of a letter near the line on which it is written.
std::vector<Point> feet(const Letter& letter, double line, double near) {
  constexpr double step = 1;
  std::vector<Point> found;
  for (const Polyline& stroke : letter) {
    for (const PathSample& sample : resample_polyline(stroke, step))
      if (std::abs(sample.point.y - line) <= near) found.push_back(sample.point);
  }
  return found;
}

/// Whether a stroke stands on this foot. Joined, two of them would be a "u".
bool stands_on(const Letter& letter, Point foot, double half_height) {
  constexpr double beside = 1;
  return std::ranges::any_of(letter, [&](const Polyline& stroke) {
    return nearest_place(stroke, foot - Point{0, half_height}).distance <= beside;
  });
}

/// Empty where all are longer.
Polyline shortest_join(const std::vector<Point>& left, const std::vector<Point>& right, double longest) {
  Polyline join;
  for (Point from : left) {
    for (Point to : right) {
      if (distance(from, to) > longest) continue;
      longest = distance(from, to);
      join = {from, to};
    }
  }
  return join;
}

}  // namespace

std::vector<Polyline> letter_joins(std::vector<Letter> letters) {
  std::erase_if(letters, &Letter::empty);
  if (letters.empty()) return {};
  std::vector<double> heights;
  for (const Letter& letter : letters) heights.push_back(height(letter));
  const double usual = upper_median(heights);
  std::erase_if(letters, [&](const Letter& letter) { return height(letter) < usual / 2; });  // dots

  const double longest = std::min(usual / 2, 9.0), near_line = usual / 5;
  std::vector<Polyline> joins;
  for (std::size_t i = 1; i < letters.size(); ++i) {
    const Letter &left = letters[i - 1], &right = letters[i];
    // One of them may reach below the line, as a "g" does.
    const double line = std::min(box_around(left).max.y, box_around(right).max.y);
    const Polyline join = shortest_join(feet(left, line, near_line), feet(right, line, near_line), longest);
    if (join.empty()) continue;
    if (!stands_on(left, join[0], usual / 2) || !stands_on(right, join[1], usual / 2)) joins.push_back(join);
  }
  return joins;
}

}  // namespace purnel
