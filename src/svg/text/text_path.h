#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "base/encodings/xml.h"
#include "geom/curves/measured_path.h"
#include "geom/transform.h"

namespace purnel {

/// The frame of a letter that stands at `origin`, on a baseline with this direction of length 1.
inline Transform frame_at(Point origin, Point direction = {1, 0}) {
  return {direction.x, direction.y, -direction.y, direction.x, origin.x, origin.y};
}

/// Answers where a letter stands that is so far along a path. Subpaths follow each other without a gap.
class TextPath {
 public:
  struct Place {
    Point point;
    Point direction;  // of the curve itself, with length 1
  };

  TextPath() = default;
  TextPath(std::vector<PathCommand> commands, const Transform& transform, std::uint32_t element);

  /// In the units of the text, the path's own transform applied.
  const std::vector<PathCommand>& commands() const { return commands_; }
  std::uint32_t element() const { return element_; }

  double length() const { return ends_.empty() ? 0 : ends_.back(); }
  double first_subpath_length() const { return ends_.empty() ? 0 : ends_.front(); }

  /// None before the start, beyond the end, and on a path without length.
  std::optional<Place> at(double distance) const;

 private:
  std::vector<PathCommand> commands_;
  std::uint32_t element_ = XmlNode::none;
  std::vector<MeasuredPath> subpaths_;
  std::vector<double> ends_;  // how far along each subpath ends
};

}  // namespace purnel
