#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/bytes.h"
#include "params/machines/check_limits.h"
#include "params/machines/hoop.h"

namespace purnel {

/// A stitch-limits file: check limits and, where it names them, what one machine can sew. Lengths in mm.
struct LimitsFile {
  std::optional<double> longest_stitch;
  std::optional<double> shortest_stitch;
  std::vector<HoopSize> hoops;
  std::optional<std::string> name;
  CheckLimits limits;
};

/// Throws an `Error` that says why these bytes are no such file; the caller adds the path.
LimitsFile read_limits_file(ByteView bytes);

}  // namespace purnel
