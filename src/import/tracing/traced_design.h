#pragma once

// What is asked for when a picture becomes a design, and what comes of it.

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

#include "params/colour.h"
#include "params/machines/hoop.h"

namespace purnel {

struct TraceSettings {
  /// Traced colours become the nearest of these; without any they stay as they are.
  std::vector<Rgb> thread_colours = {};
  /// Tried first, and taken when the CIEDE2000 difference is at most `preferred_distance`.
  std::vector<Rgb> preferred_colours = {};
  /// Of a centre line.
  double line_width_mm = 1.5;
  /// Percent.
  double detail = 60;
  /// What is smaller goes to a neighbour.
  double speck_mm = 1;
  /// Of the whole picture, which is made smaller than this where the hoop has no room for it.
  double width_mm = 80;
  HoopSize hoop = {};
  double preferred_distance = 10;
  /// 2 to 10; any other number leaves the choice to the tracer.
  std::uint32_t colour_count = 0;
  /// White that fills most of the picture's border is the cloth, and no white is sewn.
  bool white_background = true;
  /// Thin parts become lines along their middle.
  bool centre_lines = false;
  /// Regions lie on top of each other, and are sewn from the bottom up.
  bool region_mode = false;
  /// Shapes are put in sewing order, and get satin or a fill angle.
  bool order_shapes = true;
};

struct TracedDesign {
  std::string svg;
  /// The most used first.
  std::vector<Rgb> colours;
  /// "flat logo" or "posterized".
  std::string style;
  /// How many filled paths and centre lines the text holds.
  std::size_t regions = 0;
  std::size_t lines = 0;
};

}  // namespace purnel
