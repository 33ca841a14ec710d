#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "fonts/font_class.h"

namespace purnel {

// Which families there are to letter with, and how one is named in SVG text.

/// Each once, in the order of their names in small letters.
const std::vector<std::string>& available_font_families();

/// For a lettering that names none.
const std::string& default_font_family();

/// The class of a family's regular face; unclassified for a family that isn't there.
FontClass load_font_face(std::string_view family);

/// Whether CSS takes a bare word for a kind of font ("serif"), not for a name.
bool is_generic_family(std::string_view word);

/// One name for a `font-family` value: quoted where it would be misread bare.
std::string css_family_text(std::string_view name, bool always_quote);

/// The attributes `font-family`, `font-weight` and `font-style`. The family is followed by the generic one of
/// its class, for machines that lack it; `like` is the class to take when this machine lacks it too.
std::string font_attributes(std::string_view family, FontClass like, bool bold, bool italic);

/// The value of `font-family` among those attributes.
std::string font_family_list(std::string_view family, FontClass like);

}  // namespace purnel
