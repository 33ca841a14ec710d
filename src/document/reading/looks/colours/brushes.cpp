#include "document/reading/looks/colours/brushes.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "base/budget.h"
#include "base/error.h"
#include "base/numbers.h"
#include "document/reading/flatten.h"
#include "document/reading/image_slots.h"
#include "document/reading/looks/colours/light_part.h"
#include "geom/box.h"
#include "geom/winding.h"
#include "svg/bounds.h"

namespace purnel {

namespace {

/// Patterns may be painted with patterns. Those further down show nothing.
constexpr int deepest = 4;

/// How much of a pattern's content its tile shows may depend on the shape. A few shapes stand for all others.
constexpr std::size_t most_tiles = 8;

class Nesting {
 public:
  explicit Nesting(int& depth) : depth_(++depth) {}
  Nesting(const Nesting&) = delete;
  Nesting& operator=(const Nesting&) = delete;
  ~Nesting() { --depth_; }

 private:
  int& depth_;
};

/// The whole steps that a place lies along a row or a column that repeats.
std::size_t step_at(double share, std::size_t count) {
  auto step = to_count<std::size_t>((share - std::floor(share)) * static_cast<double>(count));
  return std::min(step, count - 1);
}

/// How far along its stops a gradient is at a place in its own units. A focus beside the centre isn't minded.
double offset_at(const SvgGradient& gradient, Point place) {
  Point way = gradient.to - gradient.from;
  double offset = gradient.radial ? distance(place, gradient.to) / gradient.to_radius
                                  : dot(place - gradient.from, way) / dot(way, way);
  if (gradient.spread == SvgGradient::Spread::Repeat) return offset - std::floor(offset);
  return gradient.spread == SvgGradient::Spread::Reflect ? std::abs(std::remainder(offset, 2)) : offset;
}

Tint tint_of(const std::vector<GradientStop>& stops, double offset) {
  auto next = std::ranges::upper_bound(stops, offset, {}, &GradientStop::offset);
  if (next == stops.begin()) return {next->colour, next->opacity};
  const GradientStop& last = next[-1];
  if (next == stops.end()) return {last.colour, last.opacity};
  double share = (offset - last.offset) / (next->offset - last.offset);
  return {mixed(last.colour, next->colour, share), std::lerp(last.opacity, next->opacity, share)};
}

/// Beyond the picture there is nothing.
Tint pixel_at(const RgbaImage& picture, Point share) {
  if (!(share.x >= 0 && share.x < 1 && share.y >= 0 && share.y < 1)) return {{}, 0};
  const std::uint8_t* pixel = picture.at(step_at(share.x, picture.width), step_at(share.y, picture.height));
  return {{pixel[0], pixel[1], pixel[2]}, pixel[3] / 255.0};
}

Tint painted_over(const Tint& below, const Tint& paint) {
  double opacity = paint.opacity + below.opacity * (1 - paint.opacity);
  if (!(opacity > 0)) return below;
  return {mixed(below.colour, paint.colour, paint.opacity / opacity), opacity};
}

/// Tiles may lie just as far apart as the places, which would then all see the same spot of theirs. So each
/// looks somewhere around itself; the two numbers spread that evenly.
Polyline strewn(Polyline places, Point spacing) {
  double across = 0, down = 0;
  for (Point& place : places) {
    place += Point{(across - 0.5) * spacing.x, (down - 0.5) * spacing.y};
    across = std::fmod(across + 0.7548776662466927, 1);
    down = std::fmod(down + 0.5698402909980532, 1);
  }
  return places;
}

Point share_of(const Box& box, Point place) {
  Point size = box_size(box), way = place - box.min;
  return {way.x / size.x, way.y / size.y};
}

}  // namespace

Tint average_of(std::span<const Tint> tints) {
  double red = 0, green = 0, blue = 0, opacity = 0;
  for (const Tint& tint : tints) {
    red += tint.opacity * tint.colour.r;
    green += tint.opacity * tint.colour.g;
    blue += tint.opacity * tint.colour.b;
    opacity += tint.opacity;
  }
  if (!(opacity > 0)) return {{}, 0};
  auto share = [&](double sum) { return static_cast<std::uint8_t>(std::lround(sum / opacity)); };
  return {{share(red), share(green), share(blue)}, opacity / static_cast<double>(tints.size())};
}

Polyline Swatch::places() const {
  Point cell = box_size(box) / side;
  Polyline places;
  for (std::size_t i = 0; i < side * side; ++i) {
    places.push_back(box.min + Point{(static_cast<double>(i % side) + 0.5) * cell.x,
                                     (static_cast<double>(i / side) + 0.5) * cell.y});
  }
  return places;
}

const Tint& Swatch::at(Point place) const {
  Point share = share_of(box, place);
  return tints[step_at(share.y, side) * side + step_at(share.x, side)];
}

SvgTreeBuilder& Brushes::builder() {
  if (!builder_) builder_.emplace(drawing_);
  return *builder_;
}

std::vector<Tint> Brushes::tints(const SvgPaint& paint, const Canvas& canvas, const Polyline& places,
                                 Point spacing) {
  spend(static_cast<double>(places.size()));
  std::vector<Tint> tints(places.size(), {paint.colour, 1});
  // `units` lead from what the paint itself is measured in to the shape's own.
  auto look_up = [&](const Polyline& at, const Transform& units, const auto& tint_at) {
    std::optional<Transform> way = from_page(canvas.frame * units);
    if (way) std::ranges::transform(at, tints.begin(), [&](Point place) { return tint_at((*way)(place)); });
  };
  const std::vector<Tint> nothing(places.size(), {{}, 0});
  if (const SvgGradient* gradient = paint.gradient.get()) {
    spend(steps_per_point * static_cast<double>(gradient->stops.size()));
    Transform units = gradient->in_box_units ? box_frame(canvas.box) : Transform{};
    look_up(places, units * gradient->transform,
            [&](Point place) { return tint_of(gradient->stops, offset_at(*gradient, place)); });
  } else if (paint.kind == SvgPaint::Kind::Picture) {
    const SmallPicture* picture = picture_of(paint.server);
    if (!picture) return nothing;
    look_up(places, picture_frame(paint.server, canvas.box),
            [&](Point share) { return pixel_at(picture->pixels, share); });
  } else if (paint.kind == SvgPaint::Kind::Pattern) {
    std::optional<PatternTile> tile = builder().tile_of(paint.server, canvas.box);
    const Swatch* swatch = tile ? swatch_of(*tile) : nullptr;
    if (!swatch) return nothing;
    look_up(strewn(places, spacing), tile->frame, [&](Point place) { return swatch->at(place); });
  }
  return tints;
}

Swatch Brushes::swatch_of(std::span<const PaintedArea> areas, const Box& box) {
  Swatch swatch(box);
  Polyline places = swatch.places();
  for (const PaintedArea& area : areas) {
    WindingIndex inside(area.shape.rings, area.shape.rule);
    Polyline held;
    std::vector<Tint*> below;
    for (std::size_t i = 0; i < places.size(); ++i) {
      spend(1 + static_cast<double>(inside.edges_near(places[i])) / 4);
      if (!inside.contains(places[i])) continue;
      held.push_back(places[i]);
      below.push_back(&swatch.tints[i]);
    }
    if (held.empty()) continue;
    Canvas canvas{area.node.transform, path_bounds(area.node.commands).value_or(Box{})};
    std::vector<Tint> paint = tints(area.paint, canvas, held, box_size(box) / Swatch::side);
    for (std::size_t i = 0; i < held.size(); ++i)
      *below[i] = painted_over(*below[i], {paint[i].colour, paint[i].opacity * area.opacity});
  }
  return swatch;
}

const Swatch* Brushes::swatch_of(const PatternTile& tile) {
  if (depth_ == deepest) return nullptr;
  Nesting nesting(depth_);
  std::deque<Swatch>& known = tiles_[tile.holder];
  auto found = std::ranges::find(known, tile.shown, &Swatch::box);
  if (found != known.end()) return &*found;
  if (known.size() == most_tiles) return &known.back();
  // Until it is drawn a pattern shows nothing, also in itself.
  Swatch& swatch = known.emplace_back(tile.shown);
  auto [min, max] = tile.shown;
  try {
    SvgTree content = builder().build_content(tile.holder);
    swatch.tints = swatch_of(painted_areas(content), {min * units_per_pixel, max * units_per_pixel}).tints;
  } catch (const OverBudget&) {
    throw;
  } catch (const Error&) {
    std::ranges::fill(swatch.tints, Tint{});
  }
  return &swatch;
}

const SmallPicture* Brushes::picture_of(std::uint32_t image) {
  auto known = small_pictures_.find(image);
  if (known == small_pictures_.end()) {
    std::string_view address = picture_address(drawing_.xml().node(image), pictures_);
    known = small_pictures_.emplace(image, small_picture(address)).first;
  }
  return known->second.get();
}

Transform Brushes::picture_frame(std::uint32_t image, const Box& box) {
  const SmallPicture* picture = picture_of(image);
  if (!picture) return box_frame(box);
  Point area = box_size(box);
  Size size{static_cast<double>(picture->true_size.width), static_cast<double>(picture->true_size.height)};
  return Transform{1, 0, 0, 1, box.min.x, box.min.y} *
         fit_content(drawing_.xml().node(image), size, {area.x, area.y}) *
         Transform{size.width, 0, 0, size.height, 0, 0};
}

std::optional<Shape> Brushes::light_part_of(std::uint32_t image, double opacity, const SvgStencil& mask) {
  LightKey key{image, opacity, mask.through_nothing, mask.through_black, mask.through_white};
  return light_parts_.get(key, [&]() -> std::optional<Shape> {
    auto picture = picture_near_by(picture_address(drawing_.xml().node(image), pictures_));
    if (!picture) return std::nullopt;
    const RgbaImage& pixels = picture->pixels;
    LightMap map{pixels.width, pixels.height, {}};
    for (std::size_t i = 0; i < pixels.pixel_count(); ++i) {
      const std::uint8_t* pixel = pixels.at(i % map.width, i / map.width);
      map.light.push_back(mask.light({pixel[0], pixel[1], pixel[2]}, opacity * pixel[3] / 255));
    }
    return light_part(map);
  });
}

}  // namespace purnel
