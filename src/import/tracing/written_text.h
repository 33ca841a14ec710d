#pragma once

#include <cstddef>
#include <vector>

#include "import/tracing/traced_item.h"

namespace purnel {

/// Text of one colour, whose letters should be sewn alike.
struct WrittenText {
  std::vector<std::size_t> letters;  // with their dots, by their places among the items
  double area_mm2 = 0;
  double length_mm = 0;  // of all strokes

  double stroke_mm() const { return area_mm2 / length_mm; }
};

/// The same shapes are words here as in a drawing whose text was turned into paths.
std::vector<WrittenText> find_written_text(const std::vector<TracedItem>& items);

}  // namespace purnel
