#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace purnel {

/// With a number behind them, the ids of the group round a lettering and of the guide that it follows.
inline constexpr char lettering_group_prefix[] = "qm-lettering-";
inline constexpr char lettering_guide_prefix[] = "qm-arc-";

/// Whether a `text` element's id holds a whole lettering: its options ("type=…") and its text ("txt=…").
bool id_marks_lettering(std::string_view id);

/// Just those two, as they stand in the id.
std::vector<std::string> id_text_tokens(std::string_view id);

/// The text itself; empty when the id holds none.
std::string id_lettering_text(std::string_view id);

}  // namespace purnel
