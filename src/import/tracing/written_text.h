#pragma once

#include <cstddef>
#include <vector>

#include "import/tracing/traced_item.h"

namespace purnel {

/// Text of one colour whose strokes are about equally wide, so that its letters should be sewn alike.
struct WrittenText {
  std::vector<std::size_t> letters;  // with their dots, by their places among the items
  double area_mm2 = 0;
  double length_mm = 0;  // of all strokes

  double stroke_mm() const { return area_mm2 / length_mm; }
};

/// Rows of shapes are text if they hold a word by the rule for drawings. The rest may miss it: pixels leave
/// small letters uneven.
std::vector<WrittenText> find_written_text(const std::vector<TracedItem>& items);

}  // namespace purnel
