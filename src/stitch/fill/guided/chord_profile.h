#pragma once

#include <optional>
#include <span>
#include <vector>

#include "geom/point.h"

namespace purnel {

/// Straightens a guide by pushing everything sideways, at right angles to the chord between the guide's ends.
///
/// That never folds, however tight a bend is, but rows come closer to each other where the guide is steep.
/// Beyond its ends the guide goes straight on.
class ChordProfile {
 public:
  /// None for a chord under 2 mm, and for a guide that is anywhere more than 60° off it.
  static std::optional<ChordProfile> of(std::span<const Point> guide);

  /// To where the guide lies on its chord, with its whole length; and back.
  Point warp(Point point) const;
  Point unwarp(Point point) const;

 private:
  ChordProfile(std::span<const Point> guide, Point direction, double chord);

  /// Between the samples around a place on the chord.
  double value_at(const std::vector<double>& samples, double on_chord) const;

  Point start_;
  Point direction_;
  double step_;                  // between samples, along the chord
  std::vector<double> offsets_;  // of the guide from the chord
  std::vector<double> lengths_;  // of the guide so far
};

}  // namespace purnel
