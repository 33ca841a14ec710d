#pragma once

#include "document/reading/objects.h"

namespace purnel {

/// Leaves out what lies wholly beside the page, where no viewer shows it, if anything else lies on it.
void leave_out_scraps(const SvgTree& tree, const Box& page, ReadObjects& read);

}  // namespace purnel
