#pragma once

#include <string>
#include <string_view>

#include "document/lettering/lettering.h"

namespace purnel {

// What the layout has to know of a lettering's font. It is measured on samples that are set as any text is,
// so that it holds for whichever font comes to stand in. Each sample is set once in a run.

/// The attributes `font-family`, `font-weight` and `font-style`.
std::string lettering_font_attributes(const Lettering& lettering);

/// The height of a capital H in font sizes; 0.7 for a font whose H is missing or beyond belief.
double cap_height_ratio(const Lettering& lettering);

/// How far to the right a line has to stand so that blanks at its end don't push its letters off their
/// anchor, in mm.
double measure_sample_text(const Lettering& lettering, std::string_view line, double font_size);

}  // namespace purnel
