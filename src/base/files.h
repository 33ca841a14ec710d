#pragma once

#include <filesystem>
#include <string_view>

#include "base/bytes.h"

namespace purnel {

/// The whole file. Throws an `Error` with the system's words ("No such file or directory").
Bytes read_file(const std::filesystem::path& path);

/// Writes the whole file or leaves what was there: a full disk never costs the old design.
/// Throws an `Error` with the system's words.
void write_file(const std::filesystem::path& path, ByteView bytes);
void write_file(const std::filesystem::path& path, std::string_view text);

/// The system's text for an error number.
std::string system_error_text(int error_number);

}  // namespace purnel
