#pragma once

#include "document/reading/objects.h"

namespace purnel {

/// An area thinner than a thread, such as the borders on a map, is sewn as lines along its middle: the rows
/// of a fill would miss most of it. Areas as small as letters are judged together with those of their colour
/// that are as near as in a word, which is to be of one piece. Text stays as it is. Thin lines that hang on a
/// wider area are set apart when it is sewn.
///
/// The letters of a word that was turned into paths are alike, whatever their colours: lines where they are
/// as thin as that, satin where a fill would blur them, else fills. In satin, also where somebody asked for
/// it, they are marked as letters and signs.
///
/// All this has small budgets of its own. What is too intricate for those stays a fill.
void draw_thin_areas(const SvgTree& tree, ReadObjects& read);

}  // namespace purnel
