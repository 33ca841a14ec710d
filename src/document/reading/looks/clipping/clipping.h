#pragma once

#include <span>

#include "document/reading/objects.h"

namespace purnel {

/// Cuts areas and lines to what clip paths and masks let through. A cut that takes no more than a thread's
/// width isn't made.
///
/// It has a small budget of its own. What is too intricate for that stays whole, and so do letterings and
/// stitches that come from the file or from a font.
void cut_to_clips(const SvgTree& tree, std::span<const PhotoPicture> pictures, ReadObjects& read);

/// For settings that came later: what is sewn where its lines weren't drawn, as wider satin is, can't be cut
/// along its sides any more. These lines end where a clip path cuts them.
void end_whole_at_clips(DesignObject& object, double drawn_width);

}  // namespace purnel
