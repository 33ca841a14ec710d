#pragma once

#include <nlohmann/json.hpp>
#include <string>
#include <string_view>

namespace purnel {

/// The one JSON value that a text from outside holds. It nests 128 deep at most, so it is safe to walk and to
/// copy. Throws an `Error` with the reader's words.
nlohmann::json parse_json(std::string_view text);

/// The member of an object; null when there is none, or no object.
const nlohmann::json& member(const nlohmann::json& value, std::string_view key);

/// Empty when there is no such member, or it is no text.
std::string text_member(const nlohmann::json& value, std::string_view key);

}  // namespace purnel
