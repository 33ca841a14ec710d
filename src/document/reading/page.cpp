#include "document/reading/page.h"

#include <cmath>
#include <vector>

#include "base/numbers.h"
#include "base/text/number_list.h"
#include "base/text/unicode.h"
#include "document/reading/flatten.h"

namespace purnel {

namespace {

std::optional<double> length_in_mm(const XmlNode& root, std::string_view name) {
  const XmlAttribute* attribute = XmlDocument::attribute(root, name);
  if (!attribute) return std::nullopt;
  std::string_view text = trim(attribute->value);
  if (!text.ends_with("mm")) return std::nullopt;
  return parse_number(text.substr(0, text.size() - 2));
}

/// The four numbers between blanks and commas, when there is nothing else.
std::optional<Box> strict_view_box(const XmlNode& root) {
  const XmlAttribute* attribute = XmlDocument::attribute(root, "viewBox");
  if (!attribute) return std::nullopt;
  std::vector<double> numbers = parse_number_list(attribute->value, " ,").value_or(std::vector<double>{});
  if (numbers.size() != 4) return std::nullopt;
  return Box{{numbers[0], numbers[1]}, {numbers[0] + numbers[2], numbers[1] + numbers[3]}};
}

}  // namespace

std::optional<HoopSize> svg_root_size(const XmlNode& root) {
  std::optional<double> width = length_in_mm(root, "width");
  std::optional<double> height = length_in_mm(root, "height");
  std::optional<Box> view = strict_view_box(root);
  if (!width || !height || !view) return std::nullopt;
  auto same = [](double a, double b) { return std::abs(a - b) < 1e-6; };
  bool canonical = same(view->max.x - view->min.x, *width) && same(view->max.y - view->min.y, *height) &&
                   same(view->min.x, -*width / 2) && same(view->min.y, -*height / 2);
  if (!canonical) return std::nullopt;
  return HoopSize{*width, *height};
}

Point whole_units(Point p) {
  auto whole = [](double value) { return std::round(std::round(value * 1000) / 1000); };
  return {whole(p.x), whole(p.y)};
}

Point page_middle(const SvgTree& tree) {
  return tree.page_size() / 2 * units_per_pixel;
}

Transform design_frame(const Document& document, const Transform& to_pixels) {
  return Transform{units_per_pixel, 0, 0, units_per_pixel, -document.center.x, -document.center.y} *
         to_pixels;
}

}  // namespace purnel
