#pragma once

#include <optional>

#include "geom/point.h"
#include "image/rgba_image.h"
#include "tracer/pixels/colour.h"

namespace purnel {

/// Where does a stroke of one colour really lie between the pixels, and where does it end?
///
/// A pixel counts as covered by the share to which it resembles the stroke's colour rather than the most
/// different colour near by. Where nothing near by differs enough, there is no answer. Alpha isn't read.
class ColourProbe {
 public:
  /// A cut through the stroke along a row or a column.
  struct Section {
    Point middle;
    double width = 0;  // square to the stroke
    bool is_anti_aliased = false;
  };

  ColourProbe(const RgbaImage& picture, RealRgb colour, double line_width);

  /// At a place on the stroke, which runs along `tangent` there.
  std::optional<Section> section_at(Point place, Point tangent) const;

  /// How far the colour goes on along a unit direction; 0 without an answer.
  double colour_run_along_ray(Point from, Point direction) const;

 private:
  std::optional<double> squared_colour_distance(Point place) const;
  std::optional<double> contrast_at(Point place) const;
  double similarity(Point place, double contrast) const;

  const RgbaImage& picture_;
  RealRgb colour_;
  int reach_;  // in pixels: from the middle of the widest stroke to well beyond its edge
};

}  // namespace purnel
