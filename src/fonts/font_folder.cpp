/*
 * Finds the folder of the user's own fonts and lists the font files below it. The walk goes depth
 * first through sorted folders and reports no errors: what fails is left out of the list.
 */
#include "fonts/font_folder.h"

#include <algorithm>
#include <cstdlib>

#include "base/files/paths.h"
#include "platform/executable.h"

namespace purnel {

namespace {

namespace fs = std::filesystem;

// The starting folder is depth 0, so folders at depth 16 are still read.
constexpr int deepest_folder = 16;

// The system lists entries in no fixed order. Sorting keeps the result steady, which matters where
// the first of equally near faces is taken.
std::vector<fs::path> sorted_entries(const fs::path& folder) {
  std::vector<fs::path> entries;
  std::error_code failed;
  for (fs::directory_iterator entry(folder, failed), end; !failed && entry != end; entry.increment(failed)) {
    entries.push_back(entry->path());
  }
  std::sort(entries.begin(), entries.end());
  return entries;
}

void scan(const fs::path& folder, int depth, std::initializer_list<std::string_view> extensions,
          std::vector<fs::path>& files) {
  if (depth > deepest_folder) return;
  for (const fs::path& entry : sorted_entries(folder)) {
    std::error_code ignored;
    bool wanted = std::find(extensions.begin(), extensions.end(), format_of(entry)) != extensions.end();
    // The link itself is examined here, so linked folders can't lead the walk in circles. The test
    // for files follows links, so a linked font is taken.
    if (fs::is_directory(fs::symlink_status(entry, ignored))) {
      scan(entry, depth + 1, extensions, files);
    } else if (wanted && fs::is_regular_file(entry, ignored)) {  // reading a pipe would never end
      files.push_back(entry);
    }
  }
}

}  // namespace

std::optional<fs::path> font_dir() {
  // Taken as it stands, without looking for "fonts.json".
  if (const char* given = std::getenv("PURNEL_FONT_DIR")) return given;
  std::optional<fs::path> program = executable_path();
  if (!program) return std::nullopt;
  for (const char* place : {"../Resources/fonts", "fonts"}) {
    fs::path folder = program->parent_path() / place;
    std::error_code ignored;
    if (fs::is_regular_file(folder / "fonts.json", ignored)) return folder;
  }
  return std::nullopt;
}

std::vector<fs::path> font_scan(const fs::path& folder, std::initializer_list<std::string_view> extensions) {
  std::vector<fs::path> files;
  scan(folder, 0, extensions, files);
  return files;
}

std::vector<fs::path> font_scan_ttf(const fs::path& folder) {
  return font_scan(folder, {"ttf", "otf", "ttc"});
}

}  // namespace purnel
