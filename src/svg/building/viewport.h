#pragma once

#include <optional>
#include <string_view>

#include "base/encodings/xml.h"
#include "geom/transform.h"
#include "svg/style/length.h"

namespace purnel {

struct Size {
  double width = 0;
  double height = 0;
  friend bool operator==(const Size&, const Size&) = default;
  friend auto operator<=>(const Size&, const Size&) = default;
};

/// What lengths stand for inside one viewport.
struct LengthFrame {
  Size viewport;
  double font_size = 16;

  double x(const SvgLength& length) const { return length.pixels(viewport.width, font_size); }
  double y(const SvgLength& length) const { return length.pixels(viewport.height, font_size); }
  /// Lengths without a direction: radii and stroke widths.
  double other(const SvgLength& length) const;
};

/// A new coordinate system on the page: where it lies in the one around it, and its size in its own units.
struct Viewport {
  Transform transform;
  Size size;
};

/// The size of a drawing's page, in pixels. What the file leaves open the view box tells.
Size page_size(const XmlNode& root);

/// From the units of a content to those of the area that an element shows it in, by its
/// `preserveAspectRatio`. No side is 0.
Transform fit_content(const XmlNode& node, Size content, Size area);

/// Fits an element's view box, if it has one, into an area of `size`. None when either has no area.
std::optional<Viewport> fit_view_box(const XmlNode& node, Size size);

/// The length that a plain attribute holds; none also when it can't be read.
std::optional<SvgLength> length_attribute(const XmlNode& node, std::string_view name);

}  // namespace purnel
