/*
 * Leaves the building of trees to SvgTreeBuilder and answers questions about a finished tree from
 * its nodes and the maps filled along with them.
 */
#include "svg/tree.h"

#include <utility>

#include "svg/building/tree_builder.h"

namespace purnel {

SvgTree SvgTree::build(std::shared_ptr<const XmlDocument> xml) {
  return SvgTreeBuilder(std::move(xml)).build();
}

SvgTree SvgTree::content_of(std::uint32_t element) const {
  return SvgTreeBuilder(xml_).build_content(element);
}

const SvgNode* SvgTree::find(std::string_view id) const {
  auto found = nodes_by_id_.find(id);
  return found == nodes_by_id_.end() ? nullptr : &nodes_[found->second];
}

std::vector<double> SvgTree::opacities() const {
  std::vector<double> opacities(nodes_.size(), root().opacity);
  for (std::size_t i = 0; i < nodes_.size(); ++i) {
    // One pass is enough because a group comes before all that it holds: a child of 0.5 in a group
    // of 0.5 gets 0.25.
    for (std::uint32_t child : nodes_[i].children) opacities[child] = opacities[i] * nodes_[child].opacity;
  }
  return opacities;
}

std::optional<Transform> SvgTree::parent_frame(std::uint32_t element) const {
  auto found = frames_.find(xml_->node(element).parent);
  if (found == frames_.end()) return std::nullopt;
  return found->second;
}

}  // namespace purnel
