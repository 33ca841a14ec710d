#include "tracer/gradients/fit_gradient.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "base/numbers.h"

namespace purnel {
namespace {

/// The change across the main direction, as a share of that along it, both squared.
constexpr double most_side_change = 0.03;
constexpr double least_length = 16;
constexpr double most_length = 1'000'000;
constexpr std::size_t most_breakpoints = 24;
constexpr std::size_t most_stops = 6;
/// As a share of the length: stops that are nearer to each other are one.
constexpr double least_stop_gap = 0.08;
constexpr double most_flat_share = 0.3;

// In levels of any one channel.
constexpr double profile_tolerance = 2;
constexpr double clear_change = 24;
constexpr double flat_change = 4;

/// A line through the samples: `first` is where they begin, measured from `origin`.
struct Axis {
  Point origin;
  Point direction;
  double first = 0;
  double length = 0;

  double along(Point place) const { return dot(place - origin, direction); }
  Point at(double position) const { return origin + (position * length + first) * direction; }
};

struct ProfilePoint {
  double position = 0;  ///< From 0 to 1 along the axis.
  RealRgb colour;
};

/// Fits a plane to each channel, and gives the direction in which all of them rise or fall.
std::optional<Axis> direction_of_change(const RgbaImage& picture, const PixelSet& samples) {
  Point middle;
  RealRgb mean;
  samples.for_each([&](std::size_t pixel, Point centre) {
    middle += centre;
    mean += real_rgb(colour_at(picture, pixel));
  });
  middle = middle / static_cast<double>(samples.size());
  mean = mean / static_cast<double>(samples.size());

  double xx = 0, yy = 0, xy = 0;
  RealRgb with_x, with_y;
  samples.for_each([&](std::size_t pixel, Point centre) {
    const Point off = centre - middle;
    const RealRgb change = real_rgb(colour_at(picture, pixel)) - mean;
    xx += off.x * off.x;
    yy += off.y * off.y;
    xy += off.x * off.y;
    with_x += change * off.x;
    with_y += change * off.y;
  });
  const double determinant = xx * yy - xy * xy;
  if (!(determinant > 1e-6 * xx * yy)) return std::nullopt;
  const RealRgb slope_x = (with_x * yy - with_y * xy) / determinant;
  const RealRgb slope_y = (with_y * xx - with_x * xy) / determinant;

  // The eigenvalues of the slopes' products with themselves are the changes along and across.
  const double in_x = dot(slope_x, slope_x), in_y = dot(slope_y, slope_y), mixed = dot(slope_x, slope_y);
  const double average = (in_x + in_y) / 2, apart = length(Point{(in_x - in_y) / 2, mixed});
  if (!(average + apart > 0 && average - apart <= most_side_change * (average + apart))) return std::nullopt;
  const double angle = std::atan2(2 * mixed, in_x - in_y) / 2;
  return Axis{middle, {std::cos(angle), std::sin(angle)}};
}

void span_samples(Axis& axis, const PixelSet& samples) {
  double low = std::numeric_limits<double>::infinity(), high = -low;
  samples.for_each([&](std::size_t, Point centre) {
    const double along = axis.along(centre);
    low = std::min(low, along);
    high = std::max(high, along);
  });
  axis.first = low - 0.5;
  axis.length = high + 0.5 - axis.first;
}

/// The mean colour for each pixel of the axis's length that has samples.
std::vector<ProfilePoint> colour_profile(const RgbaImage& picture, const PixelSet& samples,
                                         const Axis& axis) {
  struct Sum {
    RealRgb colour;
    double along = 0, count = 0;
  };
  std::vector<Sum> sums(to_count<std::size_t>(std::ceil(axis.length)));
  samples.for_each([&](std::size_t pixel, Point centre) {
    const double along = axis.along(centre) - axis.first;
    Sum& sum = sums[std::min(to_count<std::size_t>(along), sums.size() - 1)];
    sum.colour += real_rgb(colour_at(picture, pixel));
    sum.along += along;
    ++sum.count;
  });
  std::vector<ProfilePoint> profile;
  for (const Sum& sum : sums) {
    if (sum.count > 0) profile.push_back({sum.along / sum.count / axis.length, sum.colour / sum.count});
  }
  return profile;
}

RealRgb colour_on_line(const ProfilePoint& a, const ProfilePoint& b, double position) {
  return a.colour + (b.colour - a.colour) * ((position - a.position) / (b.position - a.position));
}

/// The points of the profile between which it is straight; none when they are too many.
std::vector<ProfilePoint> breakpoints_of(const std::vector<ProfilePoint>& profile) {
  std::vector<std::size_t> breaks = {0, profile.size() - 1};
  for (;;) {
    std::optional<std::size_t> worst;
    double worst_miss = profile_tolerance;
    for (std::size_t stretch = 0; stretch + 1 < breaks.size(); ++stretch) {
      const std::size_t from = breaks[stretch], to = breaks[stretch + 1];
      for (std::size_t i = from + 1; i < to; ++i) {
        const double miss = channel_distance(profile[i].colour,
                                             colour_on_line(profile[from], profile[to], profile[i].position));
        if (miss > worst_miss) worst = i;
        worst_miss = std::max(worst_miss, miss);
      }
    }
    if (!worst) break;
    if (breaks.size() == most_breakpoints) return {};
    breaks.insert(std::ranges::upper_bound(breaks, *worst), *worst);
  }
  std::vector<ProfilePoint> points;
  for (std::size_t i : breaks) points.push_back(profile[i]);
  return points;
}

/// Breakpoints close together become one stop; none at all when they differ so much that they are an edge.
std::vector<ProfilePoint> stops_of(const std::vector<ProfilePoint>& breakpoints) {
  std::vector<ProfilePoint> stops;
  for (const ProfilePoint& point : breakpoints) {
    if (stops.empty() || point.position - stops.back().position >= least_stop_gap) {
      stops.push_back(point);
    } else if (channel_distance(point.colour, stops.back().colour) < clear_change) {
      stops.back() = {(stops.back().position + point.position) / 2, (stops.back().colour + point.colour) / 2};
    } else {
      return {};
    }
  }
  return stops;
}

bool is_ramp(const std::vector<ProfilePoint>& stops) {
  if (stops.size() < 2 || stops.size() > most_stops) return false;
  double largest_change = 0, flat_length = 0;
  for (std::size_t i = 1; i < stops.size(); ++i) {
    for (std::size_t j = 0; j < i; ++j) {
      largest_change = std::max(largest_change, channel_distance(stops[i].colour, stops[j].colour));
    }
    if (channel_distance(stops[i].colour, stops[i - 1].colour) < flat_change) {
      flat_length += stops[i].position - stops[i - 1].position;
    }
  }
  const double span = stops.back().position - stops.front().position;
  return span >= least_stop_gap && largest_change >= clear_change && flat_length <= most_flat_share * span;
}

/// Makes `from` position 0 and `to` position 1.
void rescale(std::vector<LinearGradient::Stop>& stops, double from, double to) {
  for (LinearGradient::Stop& stop : stops) stop.position = (stop.position - from) / (to - from);
}

}  // namespace

std::optional<LinearGradient> fit_gradient(const RgbaImage& picture, const PixelSet& samples) {
  std::optional<Axis> axis = direction_of_change(picture, samples);
  if (!axis) return std::nullopt;
  span_samples(*axis, samples);
  if (axis->length < least_length || axis->length >= most_length) return std::nullopt;
  const std::vector<ProfilePoint> stops = stops_of(breakpoints_of(colour_profile(picture, samples, *axis)));
  if (!is_ramp(stops)) return std::nullopt;

  LinearGradient gradient{{}, axis->at(stops.front().position), axis->at(stops.back().position)};
  for (const ProfilePoint& stop : stops) gradient.stops.push_back({stop.position, rounded_rgb(stop.colour)});
  rescale(gradient.stops, stops.front().position, stops.back().position);
  return gradient;
}

void extend_gradient(LinearGradient& gradient, const PixelSet& region, double most_pixels) {
  const Point start = gradient.start, way = gradient.end - start;
  double low = 0, high = 1;
  region.for_each([&](std::size_t, Point centre) {
    const double position = dot(centre - start, way) / dot(way, way);
    low = std::min(low, position);
    high = std::max(high, position);
  });
  low = std::max(low, -most_pixels / length(way));
  high = std::min(high, 1 + most_pixels / length(way));

  std::vector<LinearGradient::Stop>& stops = gradient.stops;
  auto continued = [&](std::size_t stretch, double position) {
    auto point = [&](std::size_t i) { return ProfilePoint{stops[i].position, real_rgb(stops[i].colour)}; };
    return LinearGradient::Stop{position,
                                rounded_rgb(colour_on_line(point(stretch), point(stretch + 1), position))};
  };
  const LinearGradient::Stop first = continued(0, low), last = continued(stops.size() - 2, high);
  stops.front() = first;
  stops.back() = last;
  rescale(stops, low, high);
  gradient.start = start + low * way;
  gradient.end = start + high * way;
}

}  // namespace purnel
