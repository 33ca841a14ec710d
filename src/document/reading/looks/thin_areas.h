#pragma once

#include "document/reading/objects.h"

namespace purnel {

/// An area thinner than a thread, such as the borders on a map, is sewn as lines along its middle: the rows
/// of a fill would miss most of it. Areas as small as letters are judged together with all others of their
/// colour, so that a word is of one piece. Text stays as it is.
///
/// It has a small budget of its own. What is too intricate for that stays a fill.
void draw_thin_areas(const SvgTree& tree, ReadObjects& read);

}  // namespace purnel
