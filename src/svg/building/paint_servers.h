#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "svg/building/viewport.h"
#include "svg/style/style.h"
#include "svg/tree.h"

namespace purnel {

struct ResolvedPaint {
  SvgPaint paint;
  double opacity = 1;
};

/// One of the tiles with which a pattern covers a shape.
struct PatternTile {
  std::uint32_t holder = XmlNode::none;  // the XML element that holds what is drawn on it
  Box shown;                             // what shows of that, in its own units
  Transform frame;                       // from those to the shape's own
};

/// Turns what `fill` and `stroke` ask for into what a shape is painted with.
class PaintServers {
 public:
  PaintServers(const XmlDocument& xml, ElementIds& ids, Styles& styles)
      : xml_(xml), ids_(ids), styles_(styles) {}

  /// None when the shape stays unpainted. `has_area` tells whether the shape's own box has one, without the
  /// stroke: where it has none, a gradient measured in that box paints nothing.
  std::optional<SvgFill> fill_of(const Style& style, Size viewport, bool has_area);

  /// None also for a stroke that can't be seen. `frame` leads from the shape's units to pixels.
  std::optional<SvgStroke> stroke_of(const Style& style, const Transform& frame, Size viewport,
                                     bool has_area);

  /// `box` lies around the shape, in its own units. None where nothing is painted.
  std::optional<PatternTile> tile_of(std::uint32_t pattern, Size viewport, const Box& box);

 private:
  using References = std::vector<const XmlNode*>;  // an element, the one its `href` names, and so on

  std::optional<ResolvedPaint> resolve(const PaintChoice& choice, const Style& style, Size viewport,
                                       bool has_area);
  std::optional<ResolvedPaint> gradient(std::uint32_t server, Size viewport);
  std::vector<GradientStop> stops_of(const References& references);
  bool draws_pattern(const References& references) const;
  const XmlNode* holder_of(const References& references) const;

  const XmlDocument& xml_;
  ElementIds& ids_;
  Styles& styles_;
  std::map<std::pair<std::uint32_t, Size>, std::optional<ResolvedPaint>> gradients_;
};

}  // namespace purnel
