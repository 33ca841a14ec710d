/*
 * Turns outside text into JSON values through nlohmann::json and looks members up in them. The
 * text passes two checks before the library sees it, and the library's own exceptions leave as
 * `Error`. Lookups answer a missing member with null or an empty text, so they can be chained
 * without testing each step.
 */
#include "base/encodings/json.h"

#include <string>

#include "base/error.h"

namespace purnel {

using nlohmann::json;

namespace {

constexpr int deepest = 128;

bool nests_too_deep(std::string_view text) {
  int depth = 0;
  bool in_string = false;
  for (std::size_t i = 0; i < text.size(); ++i) {
    char c = text[i];
    if (c == '"') {
      in_string = !in_string;
    } else if (in_string) {
      // Skips the escaped character, so that in "a\"[" the inner quote doesn't end the string and
      // the bracket isn't counted.
      if (c == '\\') ++i;
    } else if (c == '[' || c == '{') {
      if (++depth > deepest) return true;
    } else if (c == ']' || c == '}') {
      --depth;
    }
  }
  return false;
}

}  // namespace

json parse_json(std::string_view text) {
  if (nests_too_deep(text)) throw Error("it nests more than " + std::to_string(deepest) + " deep");
  // The library would take it for the end of the text.
  if (text.find('\0') != text.npos) throw Error("it holds a zero byte");
  try {
    return json::parse(text);
  } catch (const json::exception& fault) {
    // The library puts its own name and number for the fault in front: "[json.exception.parse_error.101] …".
    std::string_view what = fault.what();
    if (std::size_t end = what.find("] "); what.starts_with('[') && end != what.npos)
      what.remove_prefix(end + 2);
    throw Error(std::string(what));
  }
}

const json& member(const json& value, std::string_view key) {
  // Static because a reference to it is returned and has to outlive the call.
  static const json none;
  if (!value.is_object()) return none;
  auto found = value.find(key);
  return found == value.end() ? none : *found;
}

std::string text_member(const json& value, std::string_view key) {
  const json& text = member(value, key);
  return text.is_string() ? text.get<std::string>() : "";
}

}  // namespace purnel
