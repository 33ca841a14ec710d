#pragma once

#include <filesystem>
#include <string>

namespace purnel {

/// A path as a message shows it: what isn't UTF-8 gives U+FFFD.
std::string path_text(const std::filesystem::path& path);

/// What a path's name says its format is: the text behind the last dot, A to Z in small letters. Empty for
/// "name", ".name" and for bytes that are no text.
std::string format_of(const std::filesystem::path& path);

/// The name of the design in a file: the file's own without the extension, as text.
std::string design_name(const std::filesystem::path& path);

}  // namespace purnel
