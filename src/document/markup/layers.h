#pragma once

#include <string>
#include <string_view>
#include <unordered_set>

#include "base/encodings/xml.h"

namespace purnel {

/// The ids of the groups that are layers: marked as such by the drawing program, or standing at the top
/// with a clip path or a name such as "Layer 1". Objects don't list them among their groups.
std::unordered_set<std::string> layer_group_ids(const XmlDocument& xml);

/// "layer", a number behind it, and nothing else but blanks, "-" and "_" between and after.
bool looks_like_layer_name(std::string_view text);

/// Whether Purnel made this group up to hold what it adds ("qm-added-3"). Objects don't list it either.
bool is_wrapper_group_id(std::string_view id);

}  // namespace purnel
