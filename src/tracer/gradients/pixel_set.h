#pragma once

#include <cstddef>
#include <vector>

#include "geom/point.h"
#include "tracer/pixels/pixels.h"

namespace purnel {

inline Point pixel_centre(std::size_t x, std::size_t y) {
  return {static_cast<double>(x) + 0.5, static_cast<double>(y) + 0.5};
}

/// Some pixels of a picture, kept as runs: an area of a million pixels takes a few thousand entries.
class PixelSet {
 public:
  explicit PixelSet(PixelGrid grid) : width_(grid.width), height_(grid.height) {}

  /// Cheap when it is the right neighbour of the pixel added last.
  void add(std::size_t pixel) {
    ++size_;
    if (!runs_.empty() && runs_.back().x1 < width_ && runs_.back().y * width_ + runs_.back().x1 == pixel) {
      ++runs_.back().x1;
    } else {
      runs_.push_back({pixel / width_, pixel % width_, pixel % width_ + 1});
    }
  }

  std::size_t size() const { return size_; }

  /// Calls `visit(pixel, centre)` in the order in which they were added.
  template <class Visit>
  void for_each(Visit&& visit) const {
    for (const auto [y, x0, x1] : runs_) {
      for (std::size_t x = x0; x < x1; ++x) visit(y * width_ + x, pixel_centre(x, y));
    }
  }

  /// Calls `visit(pixel, neighbour)` for its pixels' neighbours, but for those that are plainly its own: the
  /// ones in the same run.
  template <class Visit>
  void for_each_neighbour(Visit&& visit) const {
    for (const auto [y, x0, x1] : runs_) {
      const std::size_t first = y * width_ + x0, end = y * width_ + x1;
      if (x0 > 0) visit(first, first - 1);
      if (x1 < width_) visit(end - 1, end);
      for (std::size_t pixel = first; y > 0 && pixel < end; ++pixel) visit(pixel, pixel - width_);
      for (std::size_t pixel = first; y + 1 < height_ && pixel < end; ++pixel) visit(pixel, pixel + width_);
    }
  }

 private:
  struct Run {
    std::size_t y, x0, x1;
  };

  std::size_t width_;
  std::size_t height_;
  std::size_t size_ = 0;
  std::vector<Run> runs_;
};

}  // namespace purnel
