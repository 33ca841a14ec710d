#pragma once

#include <cstddef>
#include <span>
#include <utility>

#include "document/design_object.h"

namespace purnel {

/// Two lines of an object by their index: rail a, rail b.
using RailPair = std::pair<std::size_t, std::size_t>;

/// The two of at least two lines that are most likely the rails of a column, the longer one first.
RailPair find_rails(std::span<const LinePath> paths);

}  // namespace purnel
