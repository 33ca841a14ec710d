#pragma once

#include <optional>

#include "base/encodings/xml.h"
#include "document/document.h"
#include "geom/point.h"
#include "params/machines/hoop.h"
#include "svg/tree.h"

namespace purnel {

/// The page's size when the root element has the form that Purnel writes: width and height in mm, user
/// units of 1 mm and the origin in the middle. None for any other form.
std::optional<HoopSize> svg_root_size(const XmlNode& root);

/// A place in a design's frame, in whole 0.1 mm. Halves go away from zero. It is rounded to a thousandth
/// first, or the last bit of some transform would decide what is a half.
Point whole_units(Point p);

/// In 0.1 mm from the page's corner.
Point page_middle(const SvgTree& tree);

/// Carries a frame of the drawing tree, which leads to pixels, on to the design's frame.
Transform design_frame(const Document& document, const Transform& to_pixels);

}  // namespace purnel
