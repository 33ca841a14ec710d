#pragma once

#include <optional>

#include "geom/point.h"

namespace purnel {

/// Evens out the two long sides of a band that lies along x, so that level rows in it follow those sides once
/// they are carried back. Only gentle waves of up to 0.5 mm count; the rest of the outline cuts rows as ever.
class StripMorph {
 public:
  /// None for a ring that is no such band, and for one whose sides are level already.
  static std::optional<StripMorph> of(const Ring& ring);

  Point straighten(Point point) const;
  Point restore(Point point) const;

 private:
  struct Side {
    double median = 0;  // of y
    Polyline profile;   // by rising x; empty when too little of the side runs near its median

    double offset_at(double x) const;
    bool is_level() const;
  };

  StripMorph(Side lower, Side upper) : lower_(std::move(lower)), upper_(std::move(upper)) {}

  Side lower_;
  Side upper_;
};

}  // namespace purnel
