#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "base/bytes.h"
#include "design/stitched_design.h"
#include "output/lowering.h"

namespace purnel {

/// What the writers of machine files know of the blocks beyond their stitches.
std::vector<Rgb> block_colors(const StitchedDesign& design);

/// The design as a file of the format that the extension names, in any case. Throws an `Error` when no
/// machine format has it.
Bytes write_machine_file(const StitchedDesign& design, std::string_view extension,
                         const WriterOptions& options);

struct CompanionFile {
  std::string extension;
  Bytes bytes;
};

/// What has to lie beside a machine file of this kind: for an EXP its colours.
std::vector<CompanionFile> companion_files(const StitchedDesign& design, std::string_view extension);

/// Whether a file stands there that `is_own` doesn't know as one of Purnel's. Throws an `Error` when it can't
/// be read: what is in it then, nobody knows.
bool is_foreign_file(const std::filesystem::path& path, bool (*is_own)(ByteView));

struct CompanionPaths {
  std::vector<std::filesystem::path> written;
  std::vector<std::filesystem::path> kept;  // someone else's file stands there
};

/// Writes the companions of the machine file at `path` beside it. A file that Purnel didn't make stays as
/// it is.
CompanionPaths write_companion_files(const StitchedDesign& design, std::string_view extension,
                                     const std::filesystem::path& path);

}  // namespace purnel
