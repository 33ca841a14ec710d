#pragma once

#include <span>

#include "base/bytes.h"
#include "params/colour.h"

namespace purnel {

/// The list of thread colours that stands beside an EXP file as an ".inf" and tells the machine what to
/// show.
Bytes inf_bytes(std::span<const Rgb> colors);

/// Whether an INF is one that `inf_bytes` made, whatever its colours: only such a file may be replaced.
bool is_own_inf(ByteView bytes);

}  // namespace purnel
