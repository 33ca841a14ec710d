#pragma once

#include <string>

#include "checks/tallies.h"

// What the stitch-level checks say. A tally's `worst` is a length in 0.1 mm, negative where the shortest
// one is the worst.

namespace purnel {

/// Ten stitches in a row that are shorter than this on average (mm) are tiny.
inline constexpr int tiny_in_a_row = 10;
inline constexpr double tiny_mm = 0.3;

/// So many needle holes in a square of this side (mm) can cut the cloth.
inline constexpr unsigned bunched_holes = 8;
inline constexpr double hole_square_mm = 0.2;

/// A piece of thread with fewer stitches than this slips through a trimmer.
inline constexpr std::size_t fewest_in_piece = 4;

std::string too_short_message(const CheckTally& tally, double shortest_mm);
std::string too_long_message(const CheckTally& tally, double longest_mm, bool follow_settings);
std::string hard_to_trim_message(const CheckTally& tally, double shortest_mm);
std::string tiny_stitches_message(const CheckTally& tally);
std::string bunched_holes_message(const CheckTally& tally);  // `worst`: holes in one square
std::string piled_thread_message(const CheckTally& tally);   // `worst`: mm of thread on a square mm
std::string long_jumps_message(const CheckTally& tally, double longest_mm);

}  // namespace purnel
