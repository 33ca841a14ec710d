#pragma once

#include <filesystem>
#include <optional>
#include <vector>

#include "design/stitched_design.h"
#include "document/document.h"

namespace purnel {

/// What `write_output` makes, for a command's help.
inline constexpr const char* out_help =
    "A file to write; its extension says what: a machine file (.pes .dst .exp .jef .vp3 .pec .pen), a "
    "preview (.png .svg) or a worksheet (.html). Repeat for more";

/// The files that a run reads. None of its outputs may take the place of one: a drawing that was written over
/// by its own preview is lost.
struct RunInputs {
  std::filesystem::path input;
  std::vector<std::filesystem::path> others;  // what is placed, and the limits

  /// Throws an `Error` that names the file when `output` is one of these, also by another name or through a
  /// link. A machine file may be written anew from itself.
  void require_other_file(const std::filesystem::path& output) const;

  /// Whether `file` is one of these, or the INF with the colours of one.
  bool is_original(const std::filesystem::path& file) const;
};

/// Writes the design as the output's name asks for and says so. Its pictures are drawn on `ground`, if there
/// is one; else on a light one.
void write_output(const Document& document, const StitchedDesign& design, const std::filesystem::path& path,
                  HoopSize hoop, const RunInputs& inputs, std::optional<Rgb> ground = std::nullopt);

/// Writes every machine format into a folder or a zip, with the worksheet and a picture when `extras` is set.
/// Nobody chose these names, so a file that the run reads stays as it is.
void write_all_formats(const Document& document, const StitchedDesign& design,
                       const std::filesystem::path& path, HoopSize hoop, bool extras,
                       const RunInputs& inputs);

/// Writes which object each command of the machine file at `path` is for; nothing for other outputs.
void write_objects_map(const Document& document, const StitchedDesign& design,
                       const std::filesystem::path& path);

/// "design.pes.objects.json" for "design.pes".
std::filesystem::path objects_json_path(const std::filesystem::path& output);

}  // namespace purnel
