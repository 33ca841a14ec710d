#pragma once

namespace purnel {

/// What a machine and a cloth can take, in mm (`thickest_thread`: mm of thread on a square mm).
struct CheckLimits {
  double narrowest_satin = 1.0;
  double widest_satin = 7.0;
  double smallest_fill = 1.5;
  double narrowest_fill = 2.5;
  double smallest_letters = 4.0;
  double narrowest_gap = 1.0;
  double hoop_room = 3.0;
  double longest_jump = 12.1;
  double shortest_piece = 2.0;
  double thickest_thread = 20.0;
  double longest_stitch = 12.1;
};

}  // namespace purnel
