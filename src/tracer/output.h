#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "geom/curves/geom_path.h"
#include "geom/point.h"
#include "params/colour.h"
#include "tracer/pixels/gradient.h"

namespace purnel {

// What a trace gives. Lengths are in picture pixels, y down: pixel (x, y) covers the square from (x, y) to
// (x + 1, y + 1). Rotations are in degrees.

struct Rectangle {
  double width = 0;
  double height = 0;
  double corner_radius = 0;
  double rotation = 0;
  Point centre;
};

struct Ellipse {
  double radius_x = 0;
  double radius_y = 0;
  double rotation = 0;
  Point centre;
};

struct RegularPolygon {
  std::uint32_t sides = 0;
  double radius = 0;
  double rotation = 0;
  Point centre;
};

/// An exact shape that has taken the place of a fitted outline.
using PrimitiveShape = std::variant<Rectangle, Ellipse, RegularPolygon>;

struct TracedShape {
  enum class Kind : std::uint8_t { Region, Stroke };
  enum class Cap : std::uint8_t { Round, Square };

  Kind kind = Kind::Region;
  /// Strokes only.
  double stroke_width = 0;
  /// Of a region: the outer boundary, then its holes.
  GeomPath outline;
  /// Regions of a gradient layer only.
  std::optional<LinearGradient> gradient;
  std::optional<PrimitiveShape> primitive;
  /// How many pixels it stands for.
  std::uint64_t weight = 0;
  Cap cap = Cap::Round;
  Rgb colour;
};

struct TraceOutput {
  struct GridSize {
    std::uint32_t width = 0;
    std::uint32_t height = 0;
  };

  /// The lowest first.
  std::vector<TracedShape> shapes;
  /// The colours of the shapes, each once.
  std::vector<Rgb> palette;
  /// With `find_containers`: for each shape, the index of the shape that encloses it.
  std::vector<std::optional<std::size_t>> containers;
  /// The `fixed_colours`, as given, that match no layer.
  std::vector<std::string> unmatched_colours;
  /// `FlatLogo`: the size in cells of the grid that it worked on, when a cell is more than a pixel.
  std::optional<GridSize> logo_extra;
  /// Some fixed colour was found, but only as background: nothing was left to trace.
  bool background_only = false;
};

}  // namespace purnel
