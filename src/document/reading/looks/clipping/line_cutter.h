#pragma once

#include <optional>
#include <vector>

#include "document/design_object.h"
#include "geom/segment_index.h"
#include "geom/winding.h"

namespace purnel {

/// Cuts lines at the very edge of an area. A closed line that is cut gives open ones.
class LineCutter {
 public:
  explicit LineCutter(const Shape& area);

  /// The stretches of a line that lie in the area; none when all of it does.
  std::optional<std::vector<LinePath>> cut(const LinePath& line) const;

  /// Lets a line end flat where most of what the pen leaves beyond its end lies outside.
  void cut_ends(LinePath& line, double width) const;

 private:
  std::vector<double> edges_across(const Segment& segment) const;

  WindingIndex area_;
  SegmentIndex edges_;
};

}  // namespace purnel
