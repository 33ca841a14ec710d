#pragma once

#include <span>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// Two arc lengths, one on each rail, that lie on one rung.
struct SyncPair {
  double along_a = 0;
  double along_b = 0;
  friend bool operator==(const SyncPair&, const SyncPair&) = default;
};

/// A satin stitch's way across: a point on rail a and the one on rail b that belongs to it.
struct Rung {
  Point a;
  Point b;
};

inline Point middle(const Rung& rung) {
  return (rung.a + rung.b) / 2;
}

/// The region between two rails, sewn as stitches that cross from one to the other.
///
/// Rails are open lines, also in a ring column: there each ends on its own first point. The ends of the
/// column are sync pairs that are never stored.
struct Column {
  Polyline rail_a;
  Polyline rail_b;
  std::vector<SyncPair> syncs = {};
  bool closed = false;  // a ring: it has no ends
};

/// The same column from its other end.
Column reverse_column(const Column& column);

/// The area between the rails: one ring, or the two of a ring column, rail a first.
Shape column_outline(const Column& column);

/// Columns are only made from what a machine could ever sew: finite, and at most 10 m long and wide.
bool is_sewable(std::span<const Point> points);

}  // namespace purnel
