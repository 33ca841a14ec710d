#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace purnel {

/// Whether a `text` element's id holds a whole lettering: its options ("type=…") and its text ("txt=…").
bool id_marks_lettering(std::string_view id);

/// Just those two, as they stand in the id.
std::vector<std::string> id_text_tokens(std::string_view id);

}  // namespace purnel
