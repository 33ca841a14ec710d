#pragma once

#include <filesystem>
#include <initializer_list>
#include <optional>
#include <string_view>
#include <vector>

namespace purnel {

/// The folder of the user's own fonts: `PURNEL_FONT_DIR`, else "../Resources/fonts" or "fonts" beside the
/// program, whichever is marked by a file "fonts.json".
std::optional<std::filesystem::path> font_dir();

/// The files with one of these extensions (in small letters) in a folder and down to 16 levels below it,
/// depth first and in the order of their names. Links to folders aren't followed; what can't be read is
/// passed over.
std::vector<std::filesystem::path> font_scan(const std::filesystem::path& folder,
                                             std::initializer_list<std::string_view> extensions);

std::vector<std::filesystem::path> font_scan_ttf(const std::filesystem::path& folder);

}  // namespace purnel
