#include "svg/building/element_rules.h"

#include <algorithm>

#include "base/text/unicode.h"
#include "svg/bounds.h"
#include "svg/building/shape_paths.h"
#include "svg/style/css_selector.h"
#include "svg/style/transform_list.h"

namespace purnel {

bool is_svg_element(const XmlDocument& xml, const XmlNode& node) {
  std::string_view space = node.namespace_uri;
  return space.empty() || space == xml.root().namespace_uri || space == "http://www.w3.org/2000/svg";
}

bool conditions_hold(const XmlNode& node) {
  const XmlAttribute* extensions = plain_attribute(node, "requiredExtensions");
  if (extensions != nullptr && !trim(extensions->value).empty()) return false;
  const XmlAttribute* languages = plain_attribute(node, "systemLanguage");
  if (languages == nullptr) return true;
  std::vector<std::string_view> pieces = split(languages->value, ',');
  return std::any_of(pieces.begin(), pieces.end(), [](std::string_view piece) {
    std::string language = ascii_lower(trim(piece));
    return language == "en" || language.starts_with("en-");
  });
}

Transform own_transform(const XmlNode& node, const Style& style, const LengthFrame& frame) {
  const XmlAttribute* attribute = plain_attribute(node, "transform");
  if (attribute == nullptr && !style.transform) return {};
  Transform transform =
      style.transform ? *style.transform : parse_transform_list(attribute->value).value_or(Transform{});
  const TransformOrigin& origin = style.transform_origin;
  if (origin.x.value == 0 && origin.y.value == 0 && !origin.in_own_box) return transform;
  Point around{frame.x(origin.x), frame.y(origin.y)};
  if (origin.in_own_box) {
    std::optional<Box> box = path_bounds(shape_commands(node, style, frame));
    if (!box) return transform;
    LengthFrame inside{{box->max.x - box->min.x, box->max.y - box->min.y}, frame.font_size};
    around = box->min + Point{inside.x(origin.x), inside.y(origin.y)};
  }
  return shift(around.x, around.y) * transform * shift(-around.x, -around.y);
}

}  // namespace purnel
