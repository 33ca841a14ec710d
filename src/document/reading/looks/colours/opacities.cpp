/*
 * Hands the blur, the openings of masks and the added group down from each node to its children in
 * one pass, which needs a parent to be numbered before them. What two nodes share is then found by
 * climbing the parents noted on the way.
 */
#include "document/reading/looks/colours/opacities.h"

#include <algorithm>

#include "base/budget.h"
#include "document/markup/layers.h"
#include "document/reading/flatten.h"
#include "geom/transform_measures.h"

namespace purnel {

Opacities::Opacities(const SvgTree& tree, const std::map<std::uint32_t, SvgOpening>& openings)
    : parents_(tree.nodes().size()),
      totals_(tree.opacities()),
      blurs_(tree.nodes().size()),
      added_groups_(tree.nodes().size()) {
  std::vector<double> through_masks(tree.nodes().size(), 1);
  for (std::uint32_t i = 0; i < parents_.size(); ++i) {
    const SvgNode& node = tree.node(i);
    if (node.blur > 0)
      blurs_[i] = std::max(blurs_[i], node.blur * mean_scale(node.transform) * units_per_pixel);
    if (added_groups_[i] == 0 && is_wrapper_group_id(node.id)) added_groups_[i] = i;
    if (auto opening = openings.find(i); opening != openings.end())
      through_masks[i] *= opening->second.opacity;
    // Masks are handed down apart, as the tree's opacities already count the groups around a node.
    totals_[i] *= through_masks[i];
    for (std::uint32_t child : node.children) {
      through_masks[child] = through_masks[i];
      parents_[child] = i;
      blurs_[child] = blurs_[i];
      added_groups_[child] = added_groups_[i];
    }
  }
}

// Climbs to the first node numbered no higher than `below`. With 2 and 3 both in group 1,
// shared(3, 2) stops at 1.
double Opacities::shared(std::uint32_t node, std::uint32_t below) const {
  double steps = 1;
  for (; node > below; node = parents_[node]) ++steps;
  spend(steps);
  return totals_[node];
}

}  // namespace purnel
