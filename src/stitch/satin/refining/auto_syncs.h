#pragma once

#include <vector>

#include "stitch/satin/column/column.h"

namespace purnel {

/// The column with further sync pairs wherever its rails face each other, so that rungs stay square to the
/// column where one rail bends more than the other. Its own pairs stay as they are.
Column add_auto_syncs(const Column& column);

/// The pairs that the rails' shape alone suggests, rising on both.
std::vector<SyncPair> auto_sync_pairs(const Column& column);

}  // namespace purnel
