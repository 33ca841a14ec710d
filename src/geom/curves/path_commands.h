#pragma once

#include "geom/curves/bezier_path.h"

// What is done to all three points of a path command alike.

namespace purnel {

inline PathCommand transformed(const PathCommand& command, const Transform& transform) {
  return {command.kind, transform(command.to), transform(command.c1), transform(command.c2)};
}

inline bool is_finite(const PathCommand& command) {
  return is_finite(command.to) && is_finite(command.c1) && is_finite(command.c2);
}

}  // namespace purnel
