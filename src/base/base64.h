#pragma once

#include <string>

#include "base/bytes.h"

namespace purnel {

/// The standard alphabet, the last group filled up with "=".
std::string base64_text(ByteView bytes);

}  // namespace purnel
