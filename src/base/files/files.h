#pragma once

#include <filesystem>
#include <string_view>

#include "base/bytes.h"

namespace purnel {

/// The whole file. Throws an `Error` with the system's words ("No such file or directory"), and for a stream
/// that doesn't end.
Bytes read_file(const std::filesystem::path& path);

/// Writes the whole file or leaves what was there: no full disk, Ctrl-C or power cut costs the old design. So
/// it needs room for a new file in the folder. Throws an `Error` that names the file, with the system's words
/// as its cause.
void write_file(const std::filesystem::path& path, ByteView bytes);
void write_file(const std::filesystem::path& path, std::string_view text);

/// Makes a file where there is nothing yet, not even a link, and returns when all of it is on the device;
/// half a file never stays. Throws an `Error` that names the folder when the file can't be made, and one with
/// the system's words when it can't be filled.
void write_new_file(const std::filesystem::path& path, ByteView bytes);

/// Adds to the end of a file, which is created when it is missing. Throws an `Error` with the system's words.
void append_to_file(const std::filesystem::path& path, std::string_view text);

/// The system's text for an error number.
std::string system_error_text(int error_number);

}  // namespace purnel
