#pragma once

#include "document/reading/objects.h"

namespace purnel {

/// A logo, or what a program made of a picture, often has an icon, a name and a slogan in one path. A fill
/// would blur the words, so they become objects of their own, whose stitches `draw_thin_areas` can choose. A
/// path without anything broad stays whole.
///
/// It has a small budget of its own. What is too intricate for that stays whole, too.
void set_words_apart(const SvgTree& tree, ReadObjects& read);

}  // namespace purnel
