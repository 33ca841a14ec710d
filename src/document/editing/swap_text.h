#pragma once

#include <cstddef>

#include "document/document.h"
#include "document/markup/text_edits.h"

namespace purnel {

// Reading a design again lays out every text in it. In a simple design one text can be replaced by itself:
// it is read inside copies of the tags around it, and all other objects stay untouched.

/// Whether only the groups around an object's `text` have a say in how it looks, and nothing else shows it.
bool text_stands_alone(const Document& document, std::size_t index);

enum class SwapOutcome { Done, NothingDrawn, NeedsWholeDesign };

/// `edit` replaces a text that stands alone, and perhaps its guide, by one with the same id. The object gets
/// its new outline, origin and stitches. Unless it is `Done`, nothing has changed.
SwapOutcome swap_text(Document& document, std::size_t index, const TextEdit& edit);

}  // namespace purnel
