#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "base/bytes.h"

namespace purnel {

// The texts in a BX file. One in its header is a key, a NUL, a u32 length and so many bytes; what lies
// between them isn't known, so they are searched for.

/// Where the header ends.
inline constexpr std::string_view bx_marker = "BRITONLEAPDIG003";

/// Up to the first NUL; UTF-8 if it is that, else Windows-1252. Control characters are dropped.
std::string decode_bx_text(std::string_view bytes);

/// Trimmed; none when the key isn't in the header of this file, or its text is damaged or empty.
std::optional<std::string> bx_header_value(ByteView file, std::string_view key);

/// Without the number that a second download gets: "Script (2)" is "Script".
std::string clean_font_name(std::string_view text);

}  // namespace purnel
