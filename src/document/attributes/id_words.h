#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace purnel {

// An id in a design says two things at once: what the thing is called and how it is sewn
// ("Leaf_satin_a=30"). This tells the words of the name from the settings.

/// The pieces between blanks, "_", "," and ";", without empty ones.
std::vector<std::string_view> id_pieces(std::string_view id);

/// The words of a name; none for an id that Purnel made up ("qm-…").
std::vector<std::string> id_name_words(std::string_view id);

/// Adds a piece to an id so that all of it reads back. Drawing programs write characters as "_xHH_": were
/// "star_x10" and "satin" simply joined, neither would be there any more.
void add_id_piece(std::string& id, std::string_view piece);

/// Whether a piece of an id is a stitch setting, also one for strokes ("stroke.run").
bool is_settings_token(std::string_view piece);

}  // namespace purnel
