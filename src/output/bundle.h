#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/encodings/zip.h"
#include "design/stitched_design.h"
#include "output/lowering.h"
#include "output/worksheet.h"

namespace purnel {

/// The name of a design as the beginning of file names that any system can hold.
std::string safe_file_name(std::string_view name);

/// The design for any machine: a file of every format, the worksheet and the picture where they are given,
/// and a README that says what is for whom. `stem` begins every name but the README's.
std::vector<OutputFile> bundle_files(const StitchedDesign& design, std::string_view stem,
                                     const WriterOptions& options, const WorksheetInput& about,
                                     std::optional<Bytes> worksheet, std::optional<Bytes> picture);

/// A bundle goes into one zip when the path's name ends so, else into a folder.
bool is_zip_path(const std::filesystem::path& path);

struct BundlePaths {
  std::vector<std::filesystem::path> written;
  std::vector<std::filesystem::path> kept;  // someone else's file stands there
};

/// Writes the files and creates the folders that are missing. In a folder, an INF or a README that Purnel
/// didn't make stays as it is.
BundlePaths write_bundle(const std::filesystem::path& path, const std::vector<OutputFile>& files);

}  // namespace purnel
