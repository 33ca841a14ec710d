#pragma once

#include <filesystem>
#include <optional>
#include <string_view>

#include "base/bytes.h"

// What were the machine's settings the last time that somebody looked?
//
// The log is a text file that only grows, a line for each look: a label, a tab, and the bytes in hexadecimal.

namespace purnel {

/// The bytes of the last line, without words that are none. None for a log that is empty or can't be read.
std::optional<Bytes> last_logged_settings(const std::filesystem::path& log);

/// Creates the log where there is none. Throws an `Error` with the system's words.
void log_settings(const std::filesystem::path& log, std::string_view label, ByteView settings);

}  // namespace purnel
