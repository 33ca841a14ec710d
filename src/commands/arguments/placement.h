#pragma once

#include <filesystem>
#include <optional>
#include <string_view>

#include "geom/point.h"
#include "params/machines/hoop.h"

namespace purnel {

/// A further file that goes into the design.
struct Placement {
  std::filesystem::path file;
  std::optional<Point> offset;  // of its centre from the hoop's, in mm right and down
};

/// "130x180", or one number for a square.
void read_value(std::string_view text, HoopSize& hoop);

/// "FILE" or "FILE@X,Y". What only looks like an offset belongs to the file's name.
void read_value(std::string_view text, Placement& placement);

}  // namespace purnel
