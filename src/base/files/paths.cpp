/*
 * Derives the texts for messages, formats and design names from a path, without touching the disk.
 */
#include "base/files/paths.h"

#include "base/text/unicode.h"

namespace purnel {

std::string path_text(const std::filesystem::path& path) {
  return repaired_utf8(path.string());
}

std::string format_of(const std::filesystem::path& path) {
  std::string extension = path.extension().string();
  if (extension.empty() || !is_utf8(extension)) return "";
  // Drops the dot: "a.tar.GZ" gives "gz".
  return ascii_lower(extension.substr(1));
}

std::string design_name(const std::filesystem::path& path) {
  // The stem of ".." is ".." itself, which names a folder.
  return path.filename() == ".." ? "" : path_text(path.stem());
}

}  // namespace purnel
