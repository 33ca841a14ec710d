#pragma once

#include <memory>
#include <string>

#include "fonts/faces/harfbuzz.h"

namespace purnel {

// The way into a font file, for those files of this folder that speak to HarfBuzz.

/// How many faces a file holds; 0 when it can't be read or is no font.
unsigned face_count(const std::string& file);

/// A new font over a face whose file stays mapped for the rest of the run. `instance` counts from 1.
/// Null for a face without glyphs.
std::shared_ptr<hb_font_t> open_font(const std::string& file, unsigned index, unsigned instance);

}  // namespace purnel
