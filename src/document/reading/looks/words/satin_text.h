#pragma once

#include "document/reading/objects.h"

namespace purnel {

/// Makes satin of text that a fill would blur: its strokes are as fine as those of the words in paths that
/// are satin, or its capitals too low. The font decides how low they are, not the letters that happen to be
/// there, and one small line is enough: a text is sewn in one stitch. Nor do hearts and other symbols decide.
///
/// Text in single lines is no fill. Where somebody named a stitch or placed stitches, these stay. So does
/// text where there is more of it than satin has time for, such as a page of Chinese or of joined letters;
/// that with low capitals is the last to stay a fill.
void sew_text_in_satin(const SvgTree& tree, ReadObjects& read);

}  // namespace purnel
