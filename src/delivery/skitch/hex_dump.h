#pragma once

#include <span>
#include <string>
#include <vector>

#include "base/bytes.h"

// How are bytes of unknown meaning shown, so that a person sees which of them changed?

namespace purnel {

/// The positions, ascending, at which the two differ or only one of them has a byte.
std::vector<std::size_t> byte_diff(ByteView older, ByteView newer);

/// As "00 [ff] 3a", with brackets at the `marked` positions, which must ascend.
std::string hex_dump(ByteView bytes, std::span<const std::size_t> marked = {});

}  // namespace purnel
