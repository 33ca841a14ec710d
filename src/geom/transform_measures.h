#pragma once

#include <cmath>

#include "geom/transform.h"

// What does a transform do to sizes and to sides?

namespace purnel {

/// By how much areas grow; negative when they are turned over.
inline double determinant(const Transform& transform) {
  return transform.a * transform.d - transform.b * transform.c;
}

/// By how much lengths grow, such as a stroke's width: the geometric mean where directions differ.
inline double mean_scale(const Transform& transform) {
  return std::sqrt(std::abs(determinant(transform)));
}

inline bool mirrors(const Transform& transform) {
  return determinant(transform) < 0;
}

}  // namespace purnel
