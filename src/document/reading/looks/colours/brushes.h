#pragma once

#include <cstddef>
#include <deque>
#include <memory>
#include <optional>
#include <span>
#include <tuple>
#include <unordered_map>
#include <vector>

#include "base/recent_cache.h"
#include "document/design_object.h"
#include "document/reading/looks/colours/painted_areas.h"
#include "document/reading/looks/colours/small_picture.h"
#include "svg/building/tree_builder.h"

namespace purnel {

/// What a paint comes to at one place.
struct Tint {
  Rgb colour;
  double opacity = 1;
};

/// Of what is partly empty the colour is that of the rest.
Tint average_of(std::span<const Tint> tints);

/// A piece of a drawing from afar: a thousand places of it, row by row.
struct Swatch {
  static constexpr std::size_t side = 32;

  /// Nothing yet.
  explicit Swatch(const Box& around) : box(around), tints(side * side, {{}, 0}) {}

  Polyline places() const;

  /// Beyond its box the piece repeats, as the tile of a pattern does.
  const Tint& at(Point place) const;

  Box box;
  std::vector<Tint> tints;
};

/// How do the paints of a drawing look, place by place?
class Brushes {
 public:
  /// `pictures` were set aside from the drawing's text. Both outlive this.
  Brushes(const SvgTree& drawing, std::span<const PhotoPicture> pictures)
      : drawing_(drawing), pictures_(pictures) {}

  /// For what else the file holds that never shows by itself.
  SvgTreeBuilder& builder();

  /// What is painted: the way from its own units to pixels, and the box around it in those units.
  struct Canvas {
    Transform frame;
    Box box;
  };

  /// The places are in 0.1 mm from the page's corner, and about `spacing` apart. A picture that can't be read
  /// shows nothing, as in a viewer.
  std::vector<Tint> tints(const SvgPaint& paint, const Canvas& canvas, const Polyline& places, Point spacing);

  /// What areas from the same file show in a box, in 0.1 mm from the page's corner. The first lies at the
  /// bottom.
  Swatch swatch_of(std::span<const PaintedArea> areas, const Box& box);

  /// What an `image` element shows, from afar. Null unless the file holds a sound picture there.
  const SmallPicture* picture_of(std::uint32_t image);

  /// From shares of its width and height to the units of the element, which shows it in `box`.
  Transform picture_frame(std::uint32_t image, const Box& box);

  /// What it lets through in a mask: see `light_part`.
  std::optional<Shape> light_part_of(std::uint32_t image, double opacity, const SvgStencil& mask);

 private:
  /// An `image` element, its opacity, and what the mask lets through nothing, black and white.
  using LightKey = std::tuple<std::uint32_t, double, double, double, double>;

  const Swatch* swatch_of(const PatternTile& tile);

  const SvgTree& drawing_;
  std::optional<SvgTreeBuilder> builder_;  // most drawings need none
  std::span<const PhotoPicture> pictures_;
  // By the elements that show them, or that hold what they show:
  std::unordered_map<std::uint32_t, std::shared_ptr<const SmallPicture>> small_pictures_;
  std::unordered_map<std::uint32_t, std::deque<Swatch>> tiles_;
  // Only the latest: a small file may hold thousands.
  RecentCache<LightKey, std::optional<Shape>> light_parts_{256};
  int depth_ = 0;  // of patterns that are painted with patterns
};

}  // namespace purnel
