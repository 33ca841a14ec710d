#pragma once

#include <array>
#include <cstddef>

#include "geom/point.h"
#include "tracer/layers/layer_context.h"
#include "tracer/outlines/mask_contours.h"
#include "tracer/pixels/colour.h"

namespace purnel {

inline Point point_of(PixelCorner corner) {
  return {static_cast<double>(corner.x), static_cast<double>(corner.y)};
}

/// In place of a label, for what lies outside the picture.
inline constexpr int outside_label = -1;

/// The label of the pixel whose upper left corner is given.
inline int label_at(const LayerContext& context, PixelCorner pixel) {
  auto x = static_cast<std::size_t>(pixel.x), y = static_cast<std::size_t>(pixel.y);
  return x < context.width && y < context.height ? context.labels[y * context.width + x] : outside_label;
}

/// The ten pixels on a line across one side of a pixel: all that is looked at to judge an edge there.
///
/// Positions run from −4 to 5; the side lies between positions 0, the near pixel, and 1, the far one. In the
/// grey modes colours are lumas.
class EdgeLine {
 public:
  /// `step` leads from the near pixel to the far one.
  EdgeLine(const LayerContext& context, PixelCorner near, PixelCorner step);

  /// The same line seen from its other end.
  EdgeLine reversed() const;

  int label(int position) const { return labels_[slot(position)]; }
  /// Whether the pixel is in the picture and belongs to a layer.
  bool has_layer(int position) const {
    return label(position) != outside_label && label(position) != no_label;
  }
  /// Black outside the picture.
  RealRgb colour(int position) const { return colours_[slot(position)]; }

  /// Whether the side parts two layers.
  bool is_edge() const { return has_layer(0) && has_layer(1) && label(0) != label(1); }
  /// Of an edge: what the near and the far pixel would look like if nothing were mixed into them.
  RealRgb near_colour() const { return near_colour_; }
  RealRgb far_colour() const { return far_colour_; }
  /// `BlackAndWhite`: the luma of the paper here, which may lie in a shadow.
  double paper_level() const { return paper_level_; }

 private:
  static constexpr int first = -4;
  static constexpr int last = 5;
  static std::size_t slot(int position) { return static_cast<std::size_t>(position - first); }

  double find_paper_level(const LayerContext& context) const;
  RealRgb label_colour_at(const LayerContext& context, int label, PixelCorner pixel) const;

  std::array<int, last - first + 1> labels_;
  std::array<RealRgb, last - first + 1> colours_;
  RealRgb near_colour_;
  RealRgb far_colour_;
  double paper_level_ = 0;
};

/// The label of the ink in `BlackAndWhite` mode.
inline constexpr int ink_label = 1;

}  // namespace purnel
