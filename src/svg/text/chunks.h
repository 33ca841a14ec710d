#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "svg/text.h"

namespace purnel {

/// What the elements around one character say about it. The innermost that says anything counts.
struct CharacterPlace {
  std::size_t element = 0;
  std::size_t path_element = 0;  // the `textPath` that it stands in; 0 for none
  std::optional<double> x, y;
  Point shift;
  double rotation = 0;  // in degrees
};

/// Fills in a text's `chunks`, `dx` and `dy`, and tells of each character what is asked of it.
std::vector<CharacterPlace> divide_into_chunks(SvgText& text);

}  // namespace purnel
