#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "params/colour.h"

namespace purnel {

/// What is sewn without anything in between.
struct SewnGroup {
  Rgb thread;                         // that it starts with
  bool has_stitches = false;          // without any it changes no thread
  std::optional<Rgb> in_needle;       // after it; none where that isn't known
  std::vector<std::size_t> holds_up;  // the later groups that wait for it; one may stand here several times
};

/// An order of all groups with few thread changes, in which each comes after those that it waits for.
std::vector<std::size_t> order_with_few_changes(std::span<const SewnGroup> groups);

}  // namespace purnel
