#pragma once

#include <cstddef>
#include <cstdint>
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

/// Whether one shape that looks like letters which a script joins is text. A curly line looks like them, too.
enum class JoinedScript : std::uint8_t { MayBeDrawing, IsText };

/// Rows of shapes are text if they hold a word by the rule for drawings. The rest may miss it: pixels leave
/// small letters uneven.
std::vector<WrittenText> find_written_text(const std::vector<TracedItem>& items,
                                           JoinedScript joined_script = JoinedScript::MayBeDrawing);

/// Level words of any size by the rule for drawings, among the marked regions: the places of their letters.
/// Dots are left out. In other directions an emblem would often belong to the word below it.
std::vector<std::vector<std::size_t>> find_written_words(const std::vector<TracedItem>& items,
                                                         const std::vector<char>& may_be_letters);

/// Whether two areas of one colour may belong to one line of text.
bool stand_in_line(const TracedItem& a, const TracedItem& b);

/// Whether an area is a dot, an accent or a hyphen beside a letter.
bool is_dot_of(const TracedItem& area, const TracedItem& letter);

}  // namespace purnel
