#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "stitch/satin/skeleton/branches/junction.h"

// Which two branches of a junction are one stroke?

namespace purnel {

/// `segments_at_joint` for every joint of a skeleton.
using EndsByJoint = std::vector<std::vector<SegmentEnd>>;

/// By their indices in the junction.
struct Pairing {
  std::size_t first = 0;
  std::size_t second = 1;

  /// A branch of a fork that had better run through by itself, between the other two. The pair is then what
  /// is left to do if it can't.
  std::optional<std::size_t> stem = {};
};

/// For three branches or more.
Pairing pair_branches(const Skeleton& skeleton, const EndsByJoint& ends, const Junction& junction,
                      bool leaf_links_through);

/// Whether one goes on in the other, give or take 40°.
bool are_in_line(const Branch& a, const Branch& b);

}  // namespace purnel
