#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "svg/tree.h"

namespace purnel {

/// How much of what lies under a node of a drawing do the groups around it let through?
class Opacities {
 public:
  /// `openings` are those of masks.
  Opacities(const SvgTree& tree, const std::map<std::uint32_t, SvgOpening>& openings);

  /// Of a node together with all groups around it.
  double of(std::uint32_t node) const { return totals_[node]; }

  /// Of all groups that hold both nodes: they don't let one show through the other. `below` comes first.
  double shared(std::uint32_t node, std::uint32_t below) const;

  /// The standard deviation by which a node or a group around it is blurred, in 0.1 mm.
  double blur(std::uint32_t node) const { return blurs_[node]; }

  /// The outermost group around a node that Purnel added to the drawing; the root where there is none.
  std::uint32_t added_group(std::uint32_t node) const { return added_groups_[node]; }

 private:
  std::vector<std::uint32_t> parents_;
  std::vector<double> totals_;
  std::vector<double> blurs_;
  std::vector<std::uint32_t> added_groups_;
};

}  // namespace purnel
