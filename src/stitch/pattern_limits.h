#pragma once

namespace purnel {

/// How large a pattern can be. A larger one isn't sewn, and a message gives the number in words.
struct PatternLimit {
  double number = 0;
  const char* in_words = "";
};

inline constexpr PatternLimit most_motif_tiles{200'000, "200,000"};
inline constexpr PatternLimit most_meander_points{400'000, "400,000"};
inline constexpr PatternLimit most_cross_cells{1'000'000, "a million"};
inline constexpr PatternLimit most_tartan_bands{10'000, "10,000"};  // one way

}  // namespace purnel
