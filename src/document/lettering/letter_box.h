#pragma once

#include <array>
#include <cstddef>
#include <map>
#include <optional>
#include <vector>

#include "params/params.h"

namespace purnel {

/// The room that one letter of a lettering takes in its line, and how the thread goes on from it. Blanks have
/// one too, and a ligature has one in all; the numbers in `Params::letters` count these.
struct LetterBox {
  std::array<Point, 4> corners;  // top left, top right, bottom right, bottom left, as the letter stands

  std::optional<LetterJoin> join;  // this letter's own, from `Params::letters`

  /// The lettering's rule for gaps of at most `near_distance`.
  std::optional<LetterJoin> near_join;
  double near_distance = 0;
};

/// By the places of their objects in the design; never an empty list.
using LetterGlyphs = std::map<std::size_t, std::vector<LetterBox>>;

}  // namespace purnel
