#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace purnel {

// Reads one value from the command line into a command's field. A value that the field can't take ends
// in an `Error` that says how it should look. A type with a form of its own brings its `read_value` along.

void read_value(std::string_view text, std::string& value);
void read_value(std::string_view text, std::filesystem::path& value);
void read_value(std::string_view text, double& value);
void read_value(std::string_view text, std::uint64_t& value);

/// Throws the parser's own refusal of bytes that are no text.
void require_text(std::string_view text);

template <class T>
void read_value(std::string_view text, std::optional<T>& value) {
  read_value(text, value.emplace());
}

/// Every time the option is given adds one.
template <class T>
void read_value(std::string_view text, std::vector<T>& values) {
  read_value(text, values.emplace_back());
}

}  // namespace purnel
