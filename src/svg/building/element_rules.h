#pragma once

#include "base/encodings/xml.h"
#include "geom/transform.h"
#include "svg/building/viewport.h"
#include "svg/style/style.h"

namespace purnel {

// What holds for every element, whatever it draws: whether it counts, and where it puts itself.

/// False for what other programs keep in a drawing under names of their own.
bool is_svg_element(const XmlDocument& xml, const XmlNode& node);

/// Whether an element's own conditions let it be drawn. The reader speaks English everywhere: a drawing must
/// not sew differently on another machine. Extensions it has none.
bool conditions_hold(const XmlNode& node);

/// The transform that an element asks for itself. `frame` is for lengths in what it is drawn in.
Transform own_transform(const XmlNode& node, const Style& style, const LengthFrame& frame);

inline Transform shift(double x, double y) {
  return {1, 0, 0, 1, x, y};
}

}  // namespace purnel
