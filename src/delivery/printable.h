#pragma once

#include <string>
#include <string_view>

namespace purnel {

/// A machine's text, or a drive's label, as it may be shown: control characters, which could steer the
/// terminal, give "?", and what is no UTF-8 gives U+FFFD.
std::string printable(std::string_view text);

}  // namespace purnel
