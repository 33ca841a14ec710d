#pragma once

#include <string>
#include <string_view>

#include "base/bytes.h"

namespace purnel {

/// The standard alphabet, the last group filled up with "=".
std::string base64_text(ByteView bytes);

/// The way back. Throws an `Error` for any text that `base64_text` wouldn't have written, blanks included.
Bytes base64_bytes(std::string_view text);

}  // namespace purnel
