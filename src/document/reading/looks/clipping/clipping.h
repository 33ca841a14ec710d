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

/// For settings that came later: satin that isn't as wide as its lines were drawn, or lies beside them, isn't
/// cut along its sides. Its lines end where a clip path cuts them.
void end_whole_at_clips(DesignObject& object);

}  // namespace purnel
