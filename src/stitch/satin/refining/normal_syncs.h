#pragma once

#include <vector>

#include "stitch/satin/column/column.h"

// Sync pairs that tie a place on one rail of an open column to the foot of its normal on the other one. They
// rise on both rails, and take no notice of the pairs that the column has.

namespace purnel {

/// Two pairs for every sharp inner corner that the other rail runs round: rungs fan out from the corner, and
/// don't bunch up before and after it.
std::vector<SyncPair> corner_sync_pairs(const Column& column);

/// The column with those pairs, unless it has some already.
Column with_corner_syncs(Column column);

/// A pair for every 0.5 mm of both rails.
std::vector<SyncPair> normal_sync_pairs(const Column& column);

}  // namespace purnel
