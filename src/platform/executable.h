#pragma once

#include <filesystem>
#include <optional>

namespace purnel {

/// The file that this program was started from; none when the system doesn't tell.
std::optional<std::filesystem::path> executable_path();

}  // namespace purnel
