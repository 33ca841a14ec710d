#include "design/satin/moved_shape.h"

#include <cmath>

#include "base/hash.h"
#include "base/numbers.h"

namespace purnel {

namespace {

constexpr double steps_in_unit = 10'000;

/// In letters of a round size many points lie in the middle between two steps, where the place of the letter
/// would decide which way they are rounded.
constexpr double up_from_middle = 1e-3;

std::int64_t steps_of(double coordinate) {
  return to_count<std::int64_t>(std::round(coordinate * steps_in_unit + up_from_middle));
}

Point rounded(Point point) {
  return Point{static_cast<double>(steps_of(point.x)), static_cast<double>(steps_of(point.y))} /
         steps_in_unit;
}

}  // namespace

std::optional<MovedShape> move_to_origin(const Shape& rings) {
  if (rings.empty() || rings[0].empty()) return std::nullopt;
  MovedShape moved{rings, rings[0][0]};
  for (Ring& ring : moved.rings)
    for (Point& point : ring) point = rounded(point - moved.origin);
  return moved;
}

std::uint64_t point_set_key(const MovedShape& shape, std::uint8_t method) {
  Fingerprint key;
  key.write_u64(method);
  for (const Ring& ring : shape.rings) {
    key.write_u64(ring.size());
    for (Point point : ring)
      for (double coordinate : {point.x, point.y})
        key.write_u64(static_cast<std::uint64_t>(steps_of(coordinate)));
  }
  return key.finish();
}

WayBack::WayBack(const Shape& original, const MovedShape& moved) : origin_(moved.origin) {
  for (std::size_t r = 0; r < original.size(); ++r)
    for (std::size_t i = 0; i < original[r].size(); ++i) originals_[moved.rings[r][i]] = original[r][i];
}

Point WayBack::operator()(Point moved) const {
  auto known = originals_.find(rounded(moved));
  return known != originals_.end() && distance(known->first, moved) < 1e-9 ? known->second : moved + origin_;
}

}  // namespace purnel
