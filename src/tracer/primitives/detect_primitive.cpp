/*
 * Recognises a simple shape in a closed outline by taking samples of it and testing them against
 * one ideal shape after another; the first that stays within the tolerance wins. The samples come
 * with a centre, an angle, radii and an area, which the tests share and don't change. Ellipses use
 * these measures directly, rectangles are tried at several angles, and polygons get their number
 * of sides and their direction from how the distance to the centre swings in a turn. Angles are in
 * radians until a shape is built, which holds degrees.
 */
#include "tracer/primitives/detect_primitive.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "geom/angles.h"
#include "geom/segment.h"
#include "tracer/curves/turns.h"
#include "tracer/primitives/primitive_path.h"
#include "tracer/primitives/sampled_outline.h"

namespace purnel {
namespace {

constexpr double pi = std::numbers::pi;
// In pixels.
constexpr double least_half_size = 2;
// A rectangle whose corners are rounded by less must pass as a sharp one or not as a rectangle.
constexpr double least_corner_radius = 3;
constexpr double least_polygon_radius = 3;
/// The corners of a shorter side get no allowance: they would be most of it.
constexpr double least_side_with_allowance = 12;

/// From the nearest multiple of `step`.
double off_multiple(double angle, double step) {
  // The result lies within half a step of 0: with a step of 90 degrees, 100 gives 10 and 50 gives
  // -40.
  return angle - std::round(angle / step) * step;
}

// Ellipses.

double ellipse_error(const SampledOutline& outline) {
  double error = 0;
  for (Point sample : outline.in_frame(outline.angle)) {
    // This is 1 on the ellipse. Scaling the rest by the major radius makes it roughly pixels, but
    // strict near the short axis: with radii 20 and 10, a sample at (0, 11) counts as 2 off, not
    // 1.
    const double share = length({sample.x / outline.major_radius, sample.y / outline.minor_radius});
    error = std::fmax(error, std::abs(share - 1) * outline.major_radius);
  }
  return error;
}

std::optional<Ellipse> as_ellipse(const SampledOutline& outline) {
  const double major = outline.major_radius, minor = outline.minor_radius;
  // The size test must come first, as ellipse_error divides by the minor radius.
  if (minor <= least_half_size || ellipse_error(outline) > outline.tolerance) return std::nullopt;
  if (major - minor > 2 * outline.tolerance)
    return Ellipse{major, minor, outline.angle * degrees_per_radian, outline.centre};
  // Nearly equal radii make a circle of the same area: 10 and 9.025 give 9.5. Its rotation is 0,
  // since a circle has no direction.
  const double radius = std::sqrt(major * minor);
  return Ellipse{radius, radius, 0, outline.centre};
}

// Rectangles. Their samples are folded into the quarter where x and y are positive.

/// Its direction; of equally long ones the last.
std::optional<double> longest_straight_segment(const GeomSubpath& subpath) {
  std::optional<Point> longest;
  for (std::size_t i = 0; i < subpath.segment_count(); ++i) {
    const FitCubic segment = subpath.segment(i);
    const Point chord = segment.end - segment.start;
    if (segment.is_line() && (!longest || length(chord) >= length(*longest))) longest = chord;
  }
  return longest ? std::optional(std::atan2(longest->y, longest->x)) : std::nullopt;
}

// Candidates in the order they are tried: along the longest straight side, along the outline's own
// angle, upright. A quarter turn only swaps width and height, so each is brought to within 45
// degrees of 0.
std::vector<double> rectangle_angles(const GeomSubpath& subpath, const SampledOutline& outline) {
  std::vector<double> angles;
  if (const std::optional<double> side = longest_straight_segment(subpath))
    angles.push_back(off_multiple(*side, pi / 2));
  angles.push_back(off_multiple(outline.angle, pi / 2));
  angles.push_back(0);
  return angles;
}

/// The mean of the samples on a side, away from its corners: the farthest one alone is a bump's.
double refine_half_size(const Ring& folded, Point extent, double Point::*along, double Point::*across) {
  double sum = 0;
  int count = 0;
  for (Point sample : folded) {
    if (sample.*along < extent.*along - 0.5 || sample.*across > extent.*across - corner_reach) continue;
    sum += sample.*along;
    ++count;
  }
  // Three samples or fewer are too few for a mean, and a side short enough to be all corner has
  // none; then the farthest sample decides.
  return count > 3 ? sum / count : extent.*along;
}

// Shrinks the rectangle by the corner radius, measures from there and takes the radius off again.
// With half sizes 10 and 6 and radius 2, the point (10, 0) gives 0 and the corner (10, 6) gives
// 2.83 - 2 = 0.83. The point must be folded already.
double distance_to_rectangle(Point folded, Point half_size, double corner_radius) {
  const Point beyond = folded - half_size + Point{corner_radius, corner_radius};
  const double inside = std::min(std::max(beyond.x, beyond.y), 0.0);
  return std::abs(inside + length({std::max(beyond.x, 0.0), std::max(beyond.y, 0.0)}) - corner_radius);
}

bool has_sharp_corners(const Ring& folded, Point half_size, double tolerance) {
  const double allowance =
      2 * std::fmin(half_size.x, half_size.y) < least_side_with_allowance ? 0 : corner_allowance;
  return std::ranges::all_of(folded, [&](Point sample) {
    // Both coordinates must be near their ends; samples along the rest of a side get no allowance.
    const bool is_at_corner = sample.x > half_size.x - corner_reach && sample.y > half_size.y - corner_reach;
    return distance_to_rectangle(sample, half_size, 0) - (is_at_corner ? allowance : 0) <= tolerance;
  });
}

/// The radius that fits best, sought around the one that explains the area missing from the corners.
std::optional<double> round_corner_radius(const Ring& folded, Point half_size,
                                          const SampledOutline& outline) {
  // Four corners of radius r lack (4 - pi) r² of the full rectangle: 20 by 10 with an area of
  // 192.27 gives about 3. An outline larger than the rectangle would make the root's argument
  // negative, hence the floor of 0.
  const double by_area = std::sqrt(std::fmax((4 * half_size.x * half_size.y - outline.area) / (4 - pi), 0));
  std::optional<double> best;
  double error_to_beat = outline.tolerance;
  // Covers 3 pixels to either side of the estimate.
  for (int step = -20; step <= 20; ++step) {
    const double radius = by_area + step * 0.15;
    if (radius < least_corner_radius || radius > std::fmin(half_size.x, half_size.y)) continue;
    double error = 0;
    for (auto sample = folded.begin(); sample != folded.end() && error <= error_to_beat; ++sample) {
      error = std::max(error, distance_to_rectangle(*sample, half_size, radius));
    }
    // The first radius may just meet the tolerance; later ones must be strictly better, so of
    // equally good radii the smallest stays.
    if (best ? error >= error_to_beat : error > error_to_beat) continue;
    best = radius;
    error_to_beat = error;
  }
  return best;
}

// Folding lays the four quarters over each other, so one side and one corner of each kind stand
// for all. This relies on the outline's centre being the rectangle's.
std::optional<Rectangle> as_rectangle(const SampledOutline& outline, double angle) {
  Ring folded = outline.in_frame(angle);
  Point extent;
  for (Point& sample : folded) {
    sample = {std::abs(sample.x), std::abs(sample.y)};
    extent = {std::max(extent.x, sample.x), std::max(extent.y, sample.y)};
  }
  const Point half_size = {refine_half_size(folded, extent, &Point::x, &Point::y),
                           refine_half_size(folded, extent, &Point::y, &Point::x)};
  if (half_size.x <= least_half_size || half_size.y <= least_half_size) return std::nullopt;
  // Sharp corners go first, so that a radius is given only where the samples call for one.
  const std::optional<double> radius = has_sharp_corners(folded, half_size, outline.tolerance)
                                           ? 0.0
                                           : round_corner_radius(folded, half_size, outline);
  if (!radius) return std::nullopt;
  return Rectangle{2 * half_size.x, 2 * half_size.y, *radius, angle * degrees_per_radian, outline.centre};
}

// Regular polygons. Seen from its centre, the radius of one with n sides swings n times in a turn.

struct PolarSample {
  double radius = 0;
  double angle = 0;
  double weight = 0;  // about the angle up to the next sample
};

std::vector<PolarSample> polar_samples(const SampledOutline& outline) {
  std::vector<PolarSample> polar;
  for (Point sample : outline.samples) {
    const Point way = sample - outline.centre;
    polar.push_back({length(way), std::atan2(way.y, way.x)});
  }
  for (std::size_t i = 0; i < polar.size(); ++i) {
    // The sine takes care of the jump of atan2 from pi to -pi: from 3.1 to -3.1 the difference is
    // -6.2, yet the weight is 0.083, the true small step. The modulo closes the ring.
    polar[i].weight = std::abs(std::sin(polar[(i + 1) % polar.size()].angle - polar[i].angle));
  }
  return polar;
}

// Weighted by angle, so that a stretch with many samples doesn't count for more than its share of
// the turn.
double mean_radius(const std::vector<PolarSample>& polar) {
  double sum = 0, weights = 0;
  for (const PolarSample& sample : polar) {
    sum += sample.radius * sample.weight;
    weights += sample.weight;
  }
  return sum / std::fmax(weights, 1e-9);
}

/// Its length tells how strongly the radius swings so many times, its direction where.
Point radial_fourier(const std::vector<PolarSample>& polar, double mean, unsigned swings) {
  Point sum;
  for (const PolarSample& sample : polar) {
    // Without taking off the mean, uneven samples would make the radius itself look like a swing.
    // The sum isn't scaled, as only its direction and its strength against other counts matter.
    sum += (sample.radius - mean) * sample.weight *
           Point{std::cos(swings * sample.angle), std::sin(swings * sample.angle)};
  }
  return sum;
}

/// Of equally strong swings the faster.
unsigned best_side_count(const std::vector<PolarSample>& polar, double mean) {
  unsigned best = 0;
  double strongest = 0;
  for (unsigned sides = 3; sides <= 12; ++sides) {
    const double strength = length(radial_fourier(polar, mean, sides));
    // Only weaker swings are skipped, so 3 is taken even at strength 0. The result is thus 3 to
    // 12, and as_regular_polygon can divide by it.
    if (strength < strongest) continue;
    best = sides;
    strongest = strength;
  }
  return best;
}

/// By which angle the nodes that seem to be vertices lie beside where `first_vertex` would have them.
double mean_vertex_deviation(const GeomSubpath& subpath, Point centre, double mean, double first_vertex,
                             unsigned sides) {
  double sum = 0;
  int count = 0;
  for (const GeomNode& node : subpath.all_nodes()) {
    const Point way = node.point - centre;
    const double deviation = off_multiple(std::atan2(way.y, way.x) - first_vertex, 2 * pi / sides);
    // Radius times angle is the length of the arc between node and expected vertex. Vertices lie
    // farther out than the mean radius, so nodes well inside it can't be any.
    if (std::abs(length(way) * deviation) > corner_reach || length(way) <= 0.9 * mean) continue;
    sum += deviation;
    ++count;
  }
  return count > 0 ? sum / count : 0;
}

bool polygon_fits_samples(const RegularPolygon& polygon, const SampledOutline& outline) {
  Ring vertices;
  for (const GeomNode& node : primitive_to_path(polygon).subpaths.at(0).all_nodes())
    vertices.push_back(node.point);
  // A hexagon of radius 10 has sides of 10, too short for an allowance at its corners.
  const double side = 2 * polygon.radius * std::sin(pi / polygon.sides);
  const double allowance = side < least_side_with_allowance ? 0 : corner_allowance;
  return std::ranges::all_of(outline.samples, [&](Point sample) {
    const bool is_at_corner =
        std::ranges::any_of(vertices, [&](Point vertex) { return distance(sample, vertex) <= corner_reach; });
    return distance_to_ring(sample, vertices) <= outline.tolerance + (is_at_corner ? allowance : 0);
  });
}

std::optional<RegularPolygon> as_regular_polygon(const GeomSubpath& subpath, const SampledOutline& outline) {
  const std::vector<PolarSample> polar = polar_samples(outline);
  const double mean = mean_radius(polar);
  const unsigned sides = best_side_count(polar, mean);
  const Point swing = radial_fourier(polar, mean, sides);
  // The radius peaks where `sides` times the angle equals the swing's direction, so dividing gives
  // one vertex; the nodes then correct it.
  double first_vertex = std::atan2(swing.y, swing.x) / sides;
  first_vertex += mean_vertex_deviation(subpath, outline.centre, mean, first_vertex, sides);

  // The radius at which the polygon has the outline's area: for four sides and an area of 200, the
  // root of 400 / 4, which is 10.
  const double radius = std::sqrt(2 * outline.area / (sides * std::sin(2 * pi / sides)));
  // Rotation 0 means a vertex at -90 degrees, and the polygon repeats after each side. fmod keeps
  // the sign, so a pentagon's vertex at -100 first gives -10, then 62.
  double rotation = std::fmod(first_vertex * degrees_per_radian + 90, 360.0 / sides);
  if (rotation < 0) rotation += 360.0 / sides;
  const RegularPolygon polygon = {sides, radius, rotation, outline.centre};
  return radius > least_polygon_radius && polygon_fits_samples(polygon, outline) ? std::optional(polygon)
                                                                                 : std::nullopt;
}

// A polygon's rotation refers to a vertex, a rectangle's to a side, which is 45 degrees away.
// Rotation 45 becomes upright, and 30 becomes 75 and then -15.
Rectangle square_of(const RegularPolygon& polygon) {
  const double side = polygon.radius * std::numbers::sqrt2, rotation = std::fmod(polygon.rotation + 45, 90);
  return {side, side, 0, rotation > 45 ? rotation - 90 : rotation, polygon.centre};
}

}  // namespace

std::optional<PrimitiveShape> detect_primitive(const GeomSubpath& outline, bool on_grid) {
  const std::optional<SampledOutline> sampled = SampledOutline::of(outline, on_grid);
  if (!sampled) return std::nullopt;
  if (const std::optional<Ellipse> ellipse = as_ellipse(*sampled)) return *ellipse;
  for (double angle : rectangle_angles(outline, *sampled)) {
    if (const std::optional<Rectangle> rectangle = as_rectangle(*sampled, angle)) return *rectangle;
  }
  // A square can still turn up here when no rectangle fitted, since its angle now comes from the
  // swing of the radius.
  const std::optional<RegularPolygon> polygon = as_regular_polygon(outline, *sampled);
  if (polygon && polygon->sides == 4) return square_of(*polygon);
  return polygon;
}

}  // namespace purnel
