#pragma once

// How a design gets onto a drive that a machine reads: under a plain name, and never over what is there.

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "base/bytes.h"

namespace purnel {

struct DriveFile {
  std::string ext;  // without the point
  Bytes bytes;
};

/// A name that every machine can show: "Größe 2 (final)" gives "Grosse-2-final".
std::string drive_file_name(std::string_view design_name);

/// Writes a design's files to the top of a drive, under the first of "logo", "logo-2", "logo-3" … that is
/// free for all of them, and tells their paths. When one fails, those before it stay; it leaves nothing
/// itself, since a machine would sew half a file.
std::vector<std::filesystem::path> write_to_drive(const std::filesystem::path& root,
                                                  std::string_view design_name,
                                                  const std::vector<DriveFile>& files);

}  // namespace purnel
