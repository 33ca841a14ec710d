#pragma once

#include <optional>
#include <span>

#include "document/reading/objects.h"

namespace purnel {

/// What of the page a viewer shows, in 0.1 mm from its corner. None where all of a drawing is to be sewn: it
/// says nothing of a page, or it is a design of ours, whose hoop may be larger than its page.
std::optional<Box> shown_page(const SvgTree& tree);

/// Makes the objects what a viewer shows of them, before anything else looks at them: what isn't seen hides
/// nothing, cuts nothing and doesn't widen the design. Each kind of change adds one sentence to the
/// differences.
///
/// An object with stitches of its own, and one whose stitch is named in its id or a group's, isn't left out.
/// Clip paths cut the latter all the same.
///
/// `pictures` are those that were set aside from the drawing's text.
void settle_looks(const SvgTree& tree, const std::optional<Box>& page, std::span<const PhotoPicture> pictures,
                  ReadObjects& read);

}  // namespace purnel
