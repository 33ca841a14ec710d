#include "svg/style/style_guard.h"

#include "base/numbers.h"
#include "base/text/unicode.h"

namespace purnel {

StyleGuard::StyleGuard(const XmlDocument& around) {
  for (const XmlNode& node : around.nodes()) {
    if (node.parent != XmlNode::none && around.node(node.parent).name == "style") {
      rules_ += ascii_lower(node.text);
    }
  }
  has_important_rules_ = rules_name("important");
}

void StyleGuard::declare(std::string& style, std::string_view name, std::string_view value) const {
  if (!style.empty()) style += ';';
  style.append(name).append(":").append(value);
  if (has_important_rules_) style += "!important";
}

std::string StyleGuard::style_attribute(Declarations declarations,
                                        const std::optional<Transform>& transform) const {
  std::string style;
  if (has_rules()) {
    for (auto [name, value] : declarations) declare(style, name, value);
  }
  if (transform) repeat_transform(style, *transform);
  return style.empty() ? "" : " style=\"" + xml_escape(style) + "\"";
}

void StyleGuard::repeat_attributes(std::string& style, const Transform& transform, double opacity,
                                   std::string_view clip_path, std::string_view filter) const {
  if (rules_name("display")) declare(style, "display", "inline");
  if (rules_name("opacity")) declare(style, "opacity", short_number_text(opacity));
  if (rules_name("clip-path")) declare(style, "clip-path", clip_path);
  if (rules_name("filter")) declare(style, "filter", filter);
  if (rules_name("mask")) declare(style, "mask", "none");
  if (rules_name("vector-effect")) declare(style, "vector-effect", "none");
  if (rules_name("marker")) declare(style, "marker", "none");
  repeat_transform(style, transform);
}

void StyleGuard::repeat_transform(std::string& style, const Transform& transform) const {
  if (!may_transform()) return;
  std::string matrix;
  for (double number : {transform.a, transform.b, transform.c, transform.d, transform.e, transform.f}) {
    matrix += (matrix.empty() ? "matrix(" : ",") + plain_number_text(number);
  }
  declare(style, "transform", matrix + ")");
  declare(style, "transform-origin", "0 0");
  declare(style, "transform-box", "view-box");
}

}  // namespace purnel
