#pragma once

#include <cstdint>
#include <vector>

#include "stitch/photo/tones/colour_grid.h"

namespace purnel {

/// For each cell 1 on a photo's subject and 0 on its background.
using SubjectMarks = std::vector<std::uint8_t>;

bool has_see_through(const ColourGrid& cells);
SubjectMarks opaque_cells(const ColourGrid& cells);

/// Which cells show the subject?
///
/// In a picture that was cut out, the background is what is see-through. In any other it is the plain
/// surround that reaches in from the edges; `tolerance`, from 0 to 1, says how uneven that may be. Specks are
/// cleaned away either way.
SubjectMarks find_subject(const ColourGrid& cells, double tolerance);

}  // namespace purnel
