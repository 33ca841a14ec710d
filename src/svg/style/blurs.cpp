/*
 * Reads how strongly a filter blurs, from a `filter` element or from the short form "blur(...)".
 * `blur_of` goes along the filter and those it refers to and takes the first with a blur above 0;
 * a step of another kind ends the search with no blur.
 */
#include "svg/style/blurs.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "base/budget.h"
#include "base/text/number_list.h"
#include "svg/style/css_selector.h"

namespace purnel {

namespace {

/// There may be one number for each direction: the larger one counts.
double deviation_of(const XmlNode& step) {
  const XmlAttribute* attribute = plain_attribute(step, "stdDeviation");
  if (!attribute) return 0;
  // Charged by the length of the text, before the list is read.
  spend(static_cast<double>(2 * attribute->value.size()));
  std::optional<std::vector<double>> numbers = parse_number_list(attribute->value, " \t\r\n,");
  return numbers && !numbers->empty() ? std::ranges::max(*numbers) : 0;
}

/// None when it does anything else, too.
std::optional<double> deviation_of_steps(const XmlDocument& xml, const XmlNode& filter) {
  double deviation = 0;
  for (std::uint32_t i = filter.first_child; i != XmlNode::none; i = xml.node(i).next_sibling) {
    spend(1);
    const XmlNode& step = xml.node(i);
    // Children that are no filter steps, such as text, don't matter.
    if (!step.name.starts_with("fe")) continue;
    if (step.name != "feGaussianBlur") return std::nullopt;
    // Blurs in a row are not added up: of 2 and 3, 3 counts.
    deviation = std::max(deviation, deviation_of(step));
  }
  return deviation;
}

}  // namespace

SvgLength blur_of(const XmlDocument& xml, ElementIds& ids, std::uint32_t filter) {
  if (filter == XmlNode::none || xml.node(filter).name != "filter") return {};
  std::vector<const XmlNode*> chain = ids.reference_chain(filter);
  const XmlAttribute* units = inherited_attribute(chain, "primitiveUnits");
  bool is_share = units && units->value == "objectBoundingBox";
  for (const XmlNode* node : chain) {
    std::optional<double> deviation = deviation_of_steps(xml, *node);
    if (!deviation) break;
    // A filter without a blur of its own passes the question on to the next in the chain. A share
    // of 0.1 is handed on as 10 percent.
    if (*deviation > 0)
      return is_share ? SvgLength{100 * *deviation, SvgLength::Unit::Percent} : SvgLength{*deviation};
  }
  return {};
}

SvgLength parse_blur(std::string_view text) {
  constexpr std::string_view start = "blur(";
  if (!text.starts_with(start) || !text.ends_with(')')) return {};
  return parse_length(text.substr(start.size(), text.size() - start.size() - 1)).value_or(SvgLength{});
}

}  // namespace purnel
