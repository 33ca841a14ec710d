#include "commands/steps/outputs.h"

#include <fmt/core.h>

#include <algorithm>

#include "base/budget.h"
#include "base/error.h"
#include "base/files/files.h"
#include "base/files/paths.h"
#include "commands/steps/messages.h"
#include "commands/steps/worksheet_input.h"
#include "formats/machine_stitch.h"
#include "output/bundle.h"
#include "output/machine_files.h"
#include "output/objects_map.h"
#include "output/preview.h"
#include "params/machines/machines.h"

namespace purnel {

namespace {

/// Whether Purnel both reads and writes files of this name.
bool is_machine_file(const std::filesystem::path& path) {
  return format_max_step(format_of(path)).has_value();
}

bool is_same_file(const std::filesystem::path& a, const std::filesystem::path& b) {
  std::error_code missing;
  return std::filesystem::equivalent(a, b, missing);
}

constexpr std::uint32_t picture_width = 1200;

/// Pictures have a budget each, so that a design isn't refused for how many outputs it is wanted in. The two
/// of `--all` take less together than the design may.
template <class Draw>
Bytes drawn(const Draw& draw) {
  Budget budget = Budget::trial(0.4);
  return with_context("drawing the design", draw);
}

Bytes worksheet(const StitchedDesign& design, const WorksheetInput& input) {
  return drawn([&] { return to_bytes(worksheet_html(design, input)); });
}

Bytes output_bytes(const Document& document, const StitchedDesign& design, const std::string& format,
                   HoopSize hoop, std::optional<Rgb> ground) {
  PreviewOptions preview;
  preview.hoop = hoop;
  if (ground) preview.background = *ground;
  if (format == "svg") return to_bytes(preview_svg(design, preview));
  if (format == "png") return drawn([&] { return preview_png(design, preview, picture_width); });
  if (format == "html") {
    WorksheetInput input = worksheet_input(document, hoop);
    if (ground) input.background = *ground;
    return worksheet(design, input);
  }
  if (!format_for_extension(format)) {
    const bool is_bundle = format.empty() || format == "zip";
    throw Error(
        fmt::format("unknown output format '.{}' (use .pes .dst .exp .jef .vp3 .pec .pen .svg .png, or "
                    ".html for a worksheet{})",
                    format, is_bundle ? "; add --all for every machine's file in a folder or zip" : ""));
  }
  return write_machine_file(design, format, writer_options(document.settings));
}

/// The picture that lies beside the machine files: the design alone, on white.
Bytes bundle_picture(const StitchedDesign& design) {
  PreviewOptions preview;
  preview.show_jumps = false;
  preview.background = {255, 255, 255};
  return drawn([&] { return preview_png(design, preview, picture_width); });
}

void say_paths(const std::vector<std::filesystem::path>& written,
               const std::vector<std::filesystem::path>& kept) {
  for (const std::filesystem::path& path : written) say("wrote {}", path_text(path));
  for (const std::filesystem::path& path : kept) {
    say("kept {} as it was (not Purnel's)", path_text(path));
  }
}

void say_original_kept(const std::filesystem::path& path) {
  say("kept {} as it was (an original of this design)", path_text(path));
}

}  // namespace

void RunInputs::require_other_file(const std::filesystem::path& output) const {
  bool rewrites = is_machine_file(input) && is_machine_file(output);
  if ((is_same_file(output, input) && !rewrites) ||
      std::any_of(others.begin(), others.end(),
                  [&](const std::filesystem::path& file) { return is_same_file(output, file); })) {
    throw Error(fmt::format("{} is a file that this design is made from: give the output another name",
                            path_text(output)));
  }
}

bool RunInputs::is_original(const std::filesystem::path& file) const {
  auto holds = [&](std::filesystem::path read) {
    if (is_same_file(file, read)) return true;
    return format_of(read) == "exp" && is_same_file(file, read.replace_extension("inf"));
  };
  return holds(input) || std::any_of(others.begin(), others.end(), holds);
}

void write_output(const Document& document, const StitchedDesign& design, const std::filesystem::path& path,
                  HoopSize hoop, const RunInputs& inputs, std::optional<Rgb> ground) {
  std::string format = format_of(path);
  write_file(path, output_bytes(document, design, format, hoop, ground));
  say_paths({path}, {});
  std::filesystem::path colors = path;
  colors.replace_extension("inf");
  if (format == "exp" && inputs.is_original(colors) && !is_same_file(path, inputs.input))
    return say_original_kept(colors);
  CompanionPaths companions = write_companion_files(design, format, path);
  say_paths(companions.written, companions.kept);
}

void write_all_formats(const Document& document, const StitchedDesign& design,
                       const std::filesystem::path& path, HoopSize hoop, bool extras,
                       const RunInputs& inputs) {
  const WorksheetInput about = worksheet_input(document, hoop);
  std::optional<Bytes> sheet, picture;
  if (extras) {
    sheet = worksheet(design, about);
    picture = bundle_picture(design);
  }
  std::vector<OutputFile> files =
      bundle_files(design, safe_file_name(document.name), writer_options(document.settings), about,
                   std::move(sheet), std::move(picture));
  if (is_zip_path(path)) {
    write_bundle(path, files);
    say("wrote {} ({} files)", path_text(path), files.size());
    return;
  }
  std::vector<std::filesystem::path> originals;
  std::erase_if(files, [&](const OutputFile& file) {
    bool stays = inputs.is_original(path / file.name);
    if (stays) originals.push_back(path / file.name);
    return stays;
  });
  BundlePaths bundle = write_bundle(path, files);
  say_paths(bundle.written, bundle.kept);
  for (const std::filesystem::path& original : originals) say_original_kept(original);
}

void write_objects_map(const Document& document, const StitchedDesign& design,
                       const std::filesystem::path& path) {
  std::optional<std::string> map =
      objects_json(document, design, format_of(path), path_text(path.filename()));
  if (!map) return;
  std::filesystem::path beside = objects_json_path(path);
  write_file(beside, *map);
  say_paths({beside}, {});
}

std::filesystem::path objects_json_path(const std::filesystem::path& output) {
  constexpr const char* ending = ".objects.json";
  if (output.filename() == "..") return output / ending;
  std::filesystem::path path = output;
  return path += ending;
}

}  // namespace purnel
