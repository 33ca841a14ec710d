/*
 * Collects the ids of the groups that count as layers. One pass over the nodes hands down from
 * parent to child whether a node stands at the top, and the weaker signs of a layer are tried only
 * there.
 */
#include "document/markup/layers.h"

#include <algorithm>
#include <array>
#include <vector>

#include "base/text/unicode.h"
#include "document/markup/elements.h"

namespace purnel {

namespace {

bool is_clipped(const XmlNode& group) {
  return XmlDocument::attribute(group, "clip-path") ||
         value_of(group, "style").find("clip-path") != std::string_view::npos;
}

}  // namespace

std::unordered_set<std::string> layer_group_ids(const XmlDocument& xml) {
  std::unordered_set<std::string> ids;
  // Whether a node stands at the top, with nothing but `svg` elements and wrappers of ours around it.
  std::vector<bool> top_level(xml.nodes().size());
  for (std::uint32_t i = 0; i < xml.nodes().size(); ++i) {
    const XmlNode& node = xml.node(i);
    // A parent comes before its children in the list, so its flag is settled by the time they read
    // it. The flag is set ahead of the `continue` below because children of nodes that are no
    // layers need it too.
    if (node.parent == XmlNode::none) {
      top_level[i] = true;
    } else {
      const XmlNode& parent = xml.node(node.parent);
      top_level[i] = top_level[node.parent] && (parent.name == "svg" || is_wrapper_group_id(id_of(parent)));
    }
    if (node.name != "g" || !id_attribute(node)) continue;
    // The drawing program's mark counts at any depth; a clip path or a name counts only at the
    // top.
    bool layer = value_of(node, "groupmode") == "layer";
    if (!layer && top_level[i]) {
      layer = is_clipped(node) || looks_like_layer_name(id_of(node)) ||
              looks_like_layer_name(value_of(node, "data-name"));
    }
    if (layer) ids.emplace(id_of(node));
  }
  return ids;
}

bool looks_like_layer_name(std::string_view text) {
  std::string lower = ascii_lower(text);
  if (!lower.starts_with("layer")) return false;
  // In "Layer_12" the search from 5 skips "_" and finds the "1" at 6. "Layers" fails here, and
  // "Layer 1 copy" fails at the last test.
  std::size_t digit = lower.find_first_not_of(" -_", 5);
  if (digit == std::string::npos || lower[digit] < '0' || lower[digit] > '9') return false;
  return lower.find_first_not_of("0123456789-_", digit) == std::string::npos;
}

bool is_wrapper_group_id(std::string_view id) {
  constexpr std::array<std::string_view, 4> prefixes{"qm-added-", "qm-paste-", "qm-lettering-",
                                                     "qm-drawing-"};
  return std::any_of(prefixes.begin(), prefixes.end(),
                     [id](std::string_view prefix) { return id.starts_with(prefix); });
}

}  // namespace purnel
