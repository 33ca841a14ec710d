#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "document/lettering/lettering.h"

namespace purnel {

// A whole lettering inside an id: "type=font%3DInter%3Bsize%3D8" holds its options, with ";path=" and its
// guide in mm at their end, and "txt=Hello%20world" its letters.

/// The two tokens, in this order.
std::vector<std::string> lettering_attr_text(const Lettering& lettering);

/// None when a token is missing, or when the letters are all blank.
std::optional<Lettering> lettering_from_id(std::string_view id, Rgb rgb, std::optional<StitchKind> kind);

}  // namespace purnel
