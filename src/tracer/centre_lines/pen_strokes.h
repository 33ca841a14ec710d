#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "geom/box.h"
#include "geom/polygons/shapes.h"

// Which areas are lines that a pen drew? The rows of a fill miss what is thinner than a thread. Shapes here
// are results of `normalize_shape`, in 0.1 mm.

namespace purnel {

/// A line is no wider on the whole, though it may have wider places.
inline constexpr double widest_on_average = 5;

/// Whether a shape is a line, or a net of them, from end to end. It may have knots where several meet, and
/// a few spots that are a little wider.
bool is_pen_stroke(const Shape& shape);

/// The lines in a shape.
struct PenStrokes {
  Shape alone;
  Shape hanging;  // on wider parts, just beyond which they begin
};

/// The letters of a word are lines together or not at all, and one that stands alone has to be judged with
/// those beside it: a shape that is nothing but one word has no lines.
PenStrokes pen_strokes(const Shape& shape, double widest_average = widest_on_average);

/// Of what is drawn, at least this much are lines where a pen drew it. Elsewhere what hangs on an area may be
/// the tapering end of a brush stroke, or a sliver between two shades.
inline constexpr double least_share_of_pen = 0.25;

/// Those of the hanging lines that are long, and too thin for the rows of a fill wherever they are.
Shape lost_in_rows(const Shape& hanging);

/// Whether no ring is larger than letters are that have thin parts.
bool may_be_letters(std::span<const Ring> rings);

/// Which of these boxes lie as near to each other as the letters of a word, by their places.
std::vector<std::vector<std::size_t>> find_words(const std::vector<Box>& letters);

}  // namespace purnel
