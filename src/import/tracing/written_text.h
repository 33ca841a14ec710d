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

/// Letters stand beside each other. A pair may be anything, such as two brows, and what is hardly longer than
/// wide are buttons, eyes, or the insides of letters. `find_words` only asks which small shapes are near each
/// other.
std::vector<WrittenText> find_written_text(const std::vector<TracedItem>& items);

}  // namespace purnel
