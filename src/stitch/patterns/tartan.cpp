#include "stitch/patterns/tartan.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/parallel.h"
#include "geom/box.h"
#include "geom/polygons/shapes.h"
#include "stitch/fill/row_fill.h"
#include "stitch/fill/row_pieces.h"
#include "stitch/pattern_limits.h"

namespace purnel {

namespace {

constexpr double narrowest_stripe = 5;
constexpr std::uint32_t stagger = 4;

/// Across the stripes, within one repeat.
struct Stripe {
  double start = 0;
  double end = 0;
  Rgb colour;
};

/// A stripe where it runs through the shape.
struct Band {
  Box box;
  double row_angle = 0;
  Rgb colour;
};

std::vector<Stripe> mirrored_stripes(const std::vector<std::pair<Rgb, double>>& sett) {
  std::vector<Stripe> stripes;
  double start = 0;
  for (std::size_t i = 0; i < 2 * sett.size(); ++i) {
    auto [colour, width] = sett[std::min(i, 2 * sett.size() - 1 - i)];
    stripes.push_back({start,
                       start + (std::isfinite(width) ? std::max(width, narrowest_stripe) : narrowest_stripe),
                       colour});
    start = stripes.back().end;
  }
  return stripes;
}

/// The level bands over a box, and then the upright ones; none when there would be too many.
std::optional<std::vector<Band>> bands_over(const Box& box, const std::vector<Stripe>& stripes) {
  double repeat = stripes.back().end;
  double size = std::max(box.max.x - box.min.x, box.max.y - box.min.y) + repeat;
  if (!((std::ceil(size / repeat) + 2) * static_cast<double>(stripes.size()) <= most_tartan_bands.number))
    return std::nullopt;

  std::vector<Band> bands;
  for (auto across : {&Point::y, &Point::x}) {
    double low = box.min.*across, high = box.max.*across;
    double first = std::floor(low / repeat) * repeat;
    for (double count = 0; first + count * repeat < high; ++count) {
      for (const Stripe& stripe : stripes) {
        Band band{grown(box, repeat), across == &Point::y ? 0 : std::numbers::pi / 2, stripe.colour};
        band.box.min.*across = stripe.start + (first + count * repeat);
        band.box.max.*across = stripe.end + (first + count * repeat);
        if (band.box.min.*across < high && band.box.max.*across > low) bands.push_back(band);
      }
    }
  }
  return bands;
}

std::vector<Polyline> rows_of_band(const Shape& shape, const Band& band, const TartanSettings& tartan) {
  FillSettings fill;
  fill.angle = band.row_angle;
  fill.spacing = tartan.spacing;
  fill.len = tartan.stitch_length;
  fill.min_stitch = tartan.min_stitch;
  fill.stagger = stagger;
  return fill_rows(clip_shapes_to_rect(shape, band.box), FillRule::EvenOdd, fill).runs;
}

std::vector<Polyline>& rows_in(Rgb colour, std::vector<ColourRows>& colours) {
  auto known = std::find_if(colours.begin(), colours.end(),
                            [colour](const ColourRows& entry) { return entry.colour == colour; });
  return known != colours.end() ? known->rows : colours.emplace_back(ColourRows{colour, {}}).rows;
}

}  // namespace

std::optional<std::vector<ColourRows>> tartan_fill(std::span<const Ring> rings, FillRule rule,
                                                   const TartanSettings& settings) {
  std::vector<ColourRows> colours;
  RowFrame cloth(settings.angle, {});
  Shape turned(rings.begin(), rings.end());
  for (Ring& ring : turned) {
    for (Point& point : ring) point = cloth.to_rows(point);
  }
  Box box = box_around(turned);
  if (settings.sett.empty() || is_empty(box)) return colours;
  std::optional<std::vector<Band>> bands = bands_over(box, mirrored_stripes(settings.sett));
  if (!bands) return std::nullopt;

  Shape shape = normalize_shape(turned, rule);
  // A colour covers those before it. Where a shape lies must not change which one that is.
  for (const auto& stripe : settings.sett) rows_in(stripe.first, colours);
  std::vector<std::vector<Polyline>> rows =
      parallel_map(bands->size(), [&](std::size_t i) { return rows_of_band(shape, (*bands)[i], settings); });
  for (std::size_t i = 0; i < rows.size(); ++i) {
    for (Polyline& run : rows[i]) {
      for (Point& point : run) point = cloth.to_design(point);
      rows_in((*bands)[i].colour, colours).push_back(std::move(run));
    }
  }
  std::erase_if(colours, [](const ColourRows& entry) { return entry.rows.empty(); });
  return colours;
}

}  // namespace purnel
