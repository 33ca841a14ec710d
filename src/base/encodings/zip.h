#pragma once

#include <chrono>
#include <span>
#include <string>

#include "base/bytes.h"

namespace purnel {

/// A file that is still to be written somewhere.
struct OutputFile {
  std::string name;  // without folders
  Bytes bytes;
};

/// A zip archive with these files in their order, all dated `time`. For a handful of small files: no file
/// and not the whole may reach 4 GB.
Bytes zip_bytes(std::span<const OutputFile> files,
                std::chrono::system_clock::time_point time = std::chrono::system_clock::now());

}  // namespace purnel
