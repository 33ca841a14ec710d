#include "platform/executable.h"

namespace purnel {

std::optional<std::filesystem::path> executable_path() {
  std::error_code failed;
  std::filesystem::path path = std::filesystem::read_symlink("/proc/self/exe", failed);
  if (failed) return std::nullopt;
  return path;
}

}  // namespace purnel
