#pragma once

#include <cstddef>
#include <vector>

namespace purnel {

/// How many crossings the eye sees when sewn lines are crossed at these places along a way (0.1 mm): a
/// tight bundle of threads counts as a few, not as every thread in it.
std::size_t count_clustered_positions(std::vector<double> positions);

}  // namespace purnel
