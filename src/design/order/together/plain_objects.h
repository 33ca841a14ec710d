#pragma once

#include "document/design_object.h"

namespace purnel {

/// Whether an object says nothing about where or when it is sewn.
bool is_plain(const DesignObject& object);

}  // namespace purnel
