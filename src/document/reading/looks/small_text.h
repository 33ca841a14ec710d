#pragma once

#include "document/reading/objects.h"

namespace purnel {

/// Makes satin of text whose capitals are so low that it can't be read as a fill. The font decides that, not
/// the letters that happen to be there, and one small line is enough: a text is sewn in one stitch.
///
/// Text in single lines is no fill. Where somebody named a stitch or placed stitches, these stay. So does all
/// text where there is more of it than satin has time for, such as a page of Chinese.
void sew_small_text_in_satin(const SvgTree& tree, ReadObjects& read);

}  // namespace purnel
