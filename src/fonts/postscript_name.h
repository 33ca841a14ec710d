#pragma once

#include <string>
#include <string_view>

#include "fonts/font_face.h"

namespace purnel {

/// A family and which of its faces is meant.
struct NamedFace {
  std::string family;
  FaceStyle style;
};

/// Some programs write the name of one face where a family belongs: "TimesNewRomanPS-BoldMT" is
/// "TimesNewRoman" in bold. `style` holds where the name says nothing else, and a family's own name stays as
/// it is.
NamedFace read_postscript_name(std::string_view name, FaceStyle style);

}  // namespace purnel
