#pragma once

#include <string>

#include "document/document.h"

namespace purnel {

/// Says that a design gave no stitch at all, and the likely reason where there is one.
std::string no_stitches_message(const Document& document);

}  // namespace purnel
