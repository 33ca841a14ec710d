#pragma once

#include <string>
#include <vector>

#include "design/stitched_design.h"
#include "document/document.h"

namespace purnel {

/// What each object is called in messages: its label, beginning with the display name of the group that
/// named it where there is one.
std::vector<std::string> object_summaries(const Document& document);

/// Prints size, stitches, colours and trims, then a line for each colour.
void print_stitch_summary(const StitchedDesign& design);

}  // namespace purnel
