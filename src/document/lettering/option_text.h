#pragma once

#include <string>
#include <string_view>

#include "document/lettering/lettering.h"

namespace purnel {

// A lettering's options as text: "font=Inter;size=8;spacing=0.4;arc=0;bold=1;italic=0;link=j3;kern=2:0.5".
// Its letters and its guide are kept elsewhere; "onpath=1" says that there is a guide to look for.

/// Never fails: an unknown key does nothing, and a bad value costs only its own field.
Lettering parse_lettering_attr(std::string_view options, std::string text, Rgb rgb,
                               std::optional<StitchKind> kind);

/// Numbers have three decimals at most. `like` is the class of the font, if that is installed.
std::string lettering_options_text(const Lettering& lettering);

bool options_name_a_guide(std::string_view options);

}  // namespace purnel
