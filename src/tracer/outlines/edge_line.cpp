#include "tracer/outlines/edge_line.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace purnel {
namespace {

/// However dark its shadow, paper is this much lighter than ink.
constexpr double least_paper_contrast = 32;

RealRgb grey(double level) {
  return {level, level, level};
}

RealRgb colour_in_mode(Rgb colour, TraceMode mode) {
  if (mode == TraceMode::BlackAndWhite) return grey(luma_thousandths(colour) / 1000.0);
  return real_rgb(mode == TraceMode::Grayscale ? grey_of(colour) : colour);
}

}  // namespace

EdgeLine::EdgeLine(const LayerContext& context, PixelCorner near, PixelCorner step) {
  for (int position = first; position <= last; ++position) {
    PixelCorner pixel = {near.x + position * step.x, near.y + position * step.y};
    labels_[slot(position)] = label_at(context, pixel);
    if (label(position) == outside_label) continue;
    std::size_t index = static_cast<std::size_t>(pixel.y) * context.width + static_cast<std::size_t>(pixel.x);
    colours_[slot(position)] = colour_in_mode(colour_at(context.picture, index), context.options.mode);
  }
  if (!is_edge()) return;
  if (context.options.mode == TraceMode::BlackAndWhite) paper_level_ = find_paper_level(context);
  near_colour_ = label_colour_at(context, label(0), near);
  far_colour_ = label_colour_at(context, label(1), near + step);
}

EdgeLine EdgeLine::reversed() const {
  EdgeLine line = *this;
  std::ranges::reverse(line.labels_);
  std::ranges::reverse(line.colours_);
  std::swap(line.near_colour_, line.far_colour_);
  return line;
}

double EdgeLine::find_paper_level(const LayerContext& context) const {
  auto [white, black] = context.luma_levels;
  double level = black + least_paper_contrast;
  for (int position = -3; position <= 4; ++position) level = std::fmax(level, colour(position).r);
  return std::fmin(level, white);
}

RealRgb EdgeLine::label_colour_at(const LayerContext& context, int label, PixelCorner pixel) const {
  if (context.options.mode == TraceMode::BlackAndWhite) {
    return grey(label == ink_label ? context.luma_levels[1] : paper_level_);
  }
  auto layer = static_cast<std::size_t>(label);
  if (layer < context.gradients.size() && context.gradients[layer]) {
    return gradient_colour_at(*context.gradients[layer], point_of(pixel) + Point{0.5, 0.5});
  }
  return real_rgb(context.quantised.palette.at(layer));
}

}  // namespace purnel
