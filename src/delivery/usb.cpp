/*
 * Writes a design's files to the top of a drive, all under one base name. The design's name is
 * first cut down to ASCII letters, digits, underscores and dashes, then numbered until none of the
 * files meets a name that is taken. The drive's presence, its free space and the names are settled
 * before the first write, so a failure in any of these leaves nothing behind.
 */
#include "delivery/usb.h"

#include <fmt/core.h>

#include <algorithm>

#include "base/error.h"
#include "base/files/files.h"
#include "base/files/paths.h"
#include "base/numbers.h"
#include "base/text/ascii.h"
#include "base/text/plain_letters.h"
#include "output/bundle.h"
#include "platform/drives.h"

namespace purnel {

namespace {

void require_room(const std::filesystem::path& root, const std::vector<DriveFile>& files) {
  std::uint64_t total = 0;
  for (const DriveFile& file : files) total += file.bytes.size();
  // Where the system can't tell the free space, the check passes.
  std::optional<std::uint64_t> room = free_space(root);
  if (room && *room < total) throw Error(fmt::format("the drive is full ({} free)", human_size(*room)));
}

/// A link takes its name even when it leads nowhere.
bool is_taken(const std::filesystem::path& path) {
  std::error_code unreadable;
  return std::filesystem::exists(std::filesystem::symlink_status(path, unreadable));
}

// The paths come in the order of `files`, and the writing matches them up by index.
std::vector<std::filesystem::path> free_paths(const std::filesystem::path& root, const std::string& name,
                                              const std::vector<DriveFile>& files) {
  constexpr int last_number = 998;
  for (int number = 1; number <= last_number; ++number) {
    std::string base = number == 1 ? name : fmt::format("{}-{}", name, number);
    std::vector<std::filesystem::path> paths;
    for (const DriveFile& file : files) paths.push_back(root / (base + "." + file.ext));
    // One number serves all files: if "logo.pes" is taken and "logo.dst" isn't, both become
    // "logo-2".
    if (std::ranges::none_of(paths, is_taken)) return paths;
  }
  throw Error("the drive already has a thousand designs called " + name);
}

}  // namespace

std::string drive_file_name(std::string_view design_name) {
  constexpr std::size_t longest = 24;
  std::string name;
  // A run of other characters becomes a single dash, and none at the start. In "Größe 2 (final)"
  // the blank and the bracket before "final" give one dash, and the closing bracket leaves a dash
  // that is taken off below.
  for (char c : plain_letters(design_name)) {
    if (is_ascii_letter_or_digit(c) || c == '_') {
      name += c;
    } else if (!name.empty() && !name.ends_with('-')) {
      name += '-';
    }
  }
  if (name.ends_with('-')) name.pop_back();
  // The name is pure ASCII by now, so cutting at 24 bytes can't split a character.
  return safe_file_name(name.substr(0, longest));
}

std::vector<std::filesystem::path> write_to_drive(const std::filesystem::path& root,
                                                  std::string_view design_name,
                                                  const std::vector<DriveFile>& files) {
  // The form with an error code makes a vanished drive come out as false instead of an exception
  // from the standard library.
  if (std::error_code gone; !std::filesystem::is_directory(root, gone)) {
    throw Error(fmt::format("the drive {} isn't there any more", path_text(root)));
  }
  require_room(root, files);
  std::vector<std::filesystem::path> paths = free_paths(root, drive_file_name(design_name), files);
  for (std::size_t i = 0; i < files.size(); ++i) write_new_file(paths[i], files[i].bytes);
  return paths;
}

}  // namespace purnel
