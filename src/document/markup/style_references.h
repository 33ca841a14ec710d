#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/encodings/xml.h"
#include "document/markup/text_edits.h"

namespace purnel {

/// Old ids to new ones.
using RenamedIds = std::unordered_map<std::string, std::string>;

/// Style rules that name an element by its id ("#leaf { fill: red }") follow it when it is renamed.
std::vector<TextEdit> renamed_style_selectors(const XmlDocument& xml, std::string_view source,
                                              const RenamedIds& renamed);

/// Rules for an id that several elements shared go on for all of them; `copies` gives the new ids of those
/// that couldn't keep it.
std::vector<TextEdit> shared_style_selectors(
    const XmlDocument& xml, std::string_view source,
    const std::unordered_map<std::string, std::vector<std::string>>& copies);

}  // namespace purnel
