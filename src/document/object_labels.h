#pragma once

#include <string>
#include <vector>

#include "document/design_object.h"

namespace purnel {

/// A short name for each object, as a person would call it: "leaf", "leaf (outline)", "leaf (2)", the
/// words of a lettering, or "Shape 7" for one without a name.
std::vector<std::string> object_labels(const std::vector<DesignObject>& objects);

}  // namespace purnel
