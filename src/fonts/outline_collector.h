#pragma once

#include <vector>

#include "geom/curves/bezier_path.h"

namespace purnel {

struct OutlineSegment {
  float x0 = 0, y0 = 0, x1 = 0, y1 = 0;
  friend bool operator==(const OutlineSegment&, const OutlineSegment&) = default;
};

/// A glyph's outline as straight segments, eight for each curve: enough to measure stems by, not to sew.
class OutlineCollector {
 public:
  /// Closes the contour before it.
  void move_to(float x, float y);
  void line_to(float x, float y);
  void quad_to(float x1, float y1, float x, float y);
  void curve_to(float x1, float y1, float x2, float y2, float x, float y);
  void close();

  const std::vector<OutlineSegment>& segments() const { return segments_; }

 private:
  struct Place {
    float x = 0, y = 0;
    friend bool operator==(const Place&, const Place&) = default;
  };

  std::vector<OutlineSegment> segments_;
  Place current_;
  Place start_;
};

/// All contours of an outline, closed.
std::vector<OutlineSegment> outline_segments(const std::vector<PathCommand>& outline);

}  // namespace purnel
