/*
 * Measures a stroke by how much the pixels around a place resemble its colour. The largest colour
 * difference near that place sets the scale, which turns each pixel's difference into a
 * similarity. A section sums these similarities across the stroke for its width and weighs them
 * for its middle, while a ray adds them up until the colour ends.
 */
#include "tracer/centre_lines/colour_probe.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"
#include "tracer/pixels/pixels.h"

namespace purnel {
namespace {

/// Below this distance between colours, noise would pass for coverage.
constexpr double least_contrast = 24;
/// A pixel that is covered less lies beyond the stroke.
constexpr double least_similarity = 0.04;
/// Coverage that rises again by more than this is the next stroke's.
constexpr double most_rise = 0.1;

bool is_partly_covered(double similarity) {
  return similarity > 0.1 && similarity < 0.9;
}

Point pixel_corner(Point place) {
  return {std::floor(place.x), std::floor(place.y)};
}

}  // namespace

// The picture is held by reference and must outlive the probe. A line width of 5 gives a reach of
// 3 + 2 = 5 pixels.
ColourProbe::ColourProbe(const RgbaImage& picture, RealRgb colour, double line_width)
    : picture_(picture),
      colour_(colour),
      reach_(std::clamp(to_count<int>(std::ceil(line_width / 2)), 1, 64) + 2) {}

/// None outside the picture.
std::optional<double> ColourProbe::squared_colour_distance(Point place) const {
  // Written as a negation so that NaN coordinates count as outside too.
  if (!(place.x >= 0 && place.y >= 0 && place.x < picture_.width && place.y < picture_.height))
    return std::nullopt;
  const std::size_t pixel = to_count<std::size_t>(place.y) * picture_.width + to_count<std::size_t>(place.x);
  return squared_distance(real_rgb(colour_at(picture_, pixel)), colour_);
}

std::optional<double> ColourProbe::contrast_at(Point place) const {
  const Point pixel = pixel_corner(place);
  double largest = 0;
  for (int offset = -reach_; offset <= reach_; ++offset) {
    for (Point axis : {Point{1, 0}, Point{0, 1}}) {
      largest = std::max(largest, squared_colour_distance(pixel + offset * axis).value_or(0));
    }
  }
  const double contrast = std::sqrt(largest);
  return contrast < least_contrast ? std::nullopt : std::optional(contrast);
}

/// From 0 to 1; 0 outside the picture.
double ColourProbe::similarity(Point place, double contrast) const {
  const std::optional<double> squared = squared_colour_distance(place);
  // At a contrast of 100, a distance of 30 gives 0.7. Samples may lie beyond the cross that set
  // the contrast and differ more, hence the floor of 0.
  return squared ? std::max(1 - std::sqrt(*squared) / contrast, 0.0) : 0;
}

std::optional<ColourProbe::Section> ColourProbe::section_at(Point place, Point tangent) const {
  const std::optional<double> contrast = contrast_at(place);
  if (!contrast || length(tangent) < 1e-9) return std::nullopt;
  // The cut follows the axis that crosses the stroke more squarely: a row for a steep stroke, a
  // column for a flat or diagonal one.
  const bool along_row = std::abs(tangent.x) < std::abs(tangent.y);
  const Point pixel = pixel_corner(place), axis = along_row ? Point{1, 0} : Point{0, 1};
  auto similarity_at = [&](int offset) { return similarity(pixel + offset * axis, *contrast); };

  int best = 0;
  double peak = similarity_at(0);
  for (int offset : {-1, 1, -2, 2}) {
    const double here = similarity_at(offset);
    // Ties keep the earlier offset, so the pixel nearer to the given place wins.
    if (here <= peak + 1e-9) continue;
    best = offset;
    peak = here;
  }

  double covered = peak, moment = best * peak;
  bool is_anti_aliased = is_partly_covered(peak);
  for (int side : {-1, 1}) {
    double before = peak;
    for (int step = 1; step <= reach_; ++step) {
      const int offset = best + side * step;
      const double here = similarity_at(offset);
      if (here < least_similarity || here > before + most_rise) break;
      covered += here;
      moment += offset * here;
      is_anti_aliased |= is_partly_covered(here);
      before = here;
    }
  }
  // Without coverage the centroid below would divide by 0. Similarities 0.25, 1 and 0.75 at
  // offsets −1, 0 and 1 give 2 covered and a moment of 0.5, so the middle is 0.25 past the pixel's
  // centre.
  if (covered <= 0) return std::nullopt;

  (along_row ? place.x : place.y) = dot(pixel, axis) + 0.5 + moment / covered;
  // A slanted cut is longer than the stroke is wide: at 45 degrees, 2 covered pixels make a width
  // of about 1.41.
  return Section{place, std::fmax(std::abs(tangent.x), std::abs(tangent.y)) * covered / length(tangent),
                 is_anti_aliased};
}

double ColourProbe::colour_run_along_ray(Point from, Point direction) const {
  constexpr int steps_per_pixel = 4;
  const std::optional<double> contrast = contrast_at(from);
  double run = 0;
  // Quarter-pixel samples each add a quarter of their similarity, so eight full ones make a run of
  // 2. The cap keeps the run within the reach plus 2 pixels.
  for (int step = 1; contrast && step <= steps_per_pixel * (reach_ + 2); ++step) {
    const double here =
        similarity(from + direction * (static_cast<double>(step) / steps_per_pixel), *contrast);
    if (here < least_similarity) break;
    run += here / steps_per_pixel;
  }
  return run;
}

}  // namespace purnel
