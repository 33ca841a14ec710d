#include "output/bundle.h"

#include <algorithm>
#include <array>

#include "base/error.h"
#include "base/files/files.h"
#include "base/files/paths.h"
#include "base/text/printable.h"
#include "base/text/unicode.h"
#include "formats/inf.h"
#include "output/machine_files.h"
#include "output/readme.h"

namespace purnel {

namespace {

constexpr std::string_view readme_name = "README.txt";

/// Names that mean a device on Windows, whatever stands after a dot.
bool is_device_name(std::string_view name) {
  std::string lower = ascii_lower(name);
  constexpr std::array<std::string_view, 4> devices = {"con", "prn", "aux", "nul"};
  if (std::find(devices.begin(), devices.end(), lower) != devices.end()) return true;
  return lower.size() == 4 && (lower.starts_with("com") || lower.starts_with("lpt")) && lower[3] >= '1' &&
         lower[3] <= '9';
}

std::string_view trim_blanks_and_dots(std::string_view text) {
  while (true) {
    std::string_view shorter = trim(text);
    while (shorter.starts_with('.')) shorter.remove_prefix(1);
    while (shorter.ends_with('.')) shorter.remove_suffix(1);
    if (shorter.size() == text.size()) return text;
    text = shorter;
  }
}

/// Whether someone else's file stands there that a machine or its owner may need.
bool must_keep(const std::filesystem::path& path, const std::string& name) {
  if (name.ends_with(".inf")) return is_foreign_file(path, is_own_inf);
  return name == readme_name && is_foreign_file(path, is_own_readme);
}

void create_folders(const std::filesystem::path& folder) {
  std::error_code error;
  std::filesystem::create_directories(folder, error);
  if (error) throw Error("creating the folder " + path_text(folder), Error(error.message()));
}

}  // namespace

std::string safe_file_name(std::string_view name) {
  std::string safe;
  while (!name.empty()) {
    char32_t c = take_character(name);
    bool is_forbidden =
        c < 0x80 && std::string_view(R"("*/:<>?\|)").find(static_cast<char>(c)) != std::string_view::npos;
    push_character(safe, is_control(c) || is_forbidden ? U'-' : c);
  }
  safe = std::string(trim_blanks_and_dots(safe));
  if (safe.empty()) return "design";
  std::size_t dot = std::min(safe.find('.'), safe.size());
  if (is_device_name(std::string_view(safe).substr(0, dot))) safe.insert(dot, "_");
  return safe;
}

std::vector<OutputFile> bundle_files(const StitchedDesign& design, std::string_view stem,
                                     const WriterOptions& options, const WorksheetInput& about,
                                     std::optional<Bytes> worksheet, std::optional<Bytes> picture) {
  std::vector<OutputFile> files;
  auto add = [&](std::string_view ending, Bytes bytes) {
    files.push_back({std::string(stem) + std::string(ending), std::move(bytes)});
  };
  std::string readme = readme_text(design, stem, about, worksheet.has_value(), picture.has_value());
  for (const BundleFormat& format : bundle_formats) {
    add("." + std::string(format.extension), write_machine_file(design, format.extension, options));
    for (CompanionFile& file : companion_files(design, format.extension)) {
      add("." + file.extension, std::move(file.bytes));
    }
  }
  if (worksheet) add(" worksheet.html", std::move(*worksheet));
  if (picture) add(".png", std::move(*picture));
  files.push_back({std::string(readme_name), {readme.begin(), readme.end()}});
  return files;
}

bool is_zip_path(const std::filesystem::path& path) {
  return format_of(path) == "zip";
}

BundlePaths write_bundle(const std::filesystem::path& path, const std::vector<OutputFile>& files) {
  if (is_zip_path(path)) {
    if (path.has_parent_path()) create_folders(path.parent_path());
    write_file(path, zip_bytes(files));
    return {{path}, {}};
  }
  std::error_code unknown;
  if (std::filesystem::exists(path, unknown) && !std::filesystem::is_directory(path, unknown)) {
    throw Error(path_text(path) + " is a file: name a folder, or a .zip");
  }
  create_folders(path);
  BundlePaths paths;
  for (const OutputFile& file : files) {
    std::filesystem::path target = path / file.name;
    bool keep = must_keep(target, file.name);
    if (!keep) write_file(target, file.bytes);
    (keep ? paths.kept : paths.written).push_back(target);
  }
  return paths;
}

}  // namespace purnel
