#include "output/machine_files.h"

#include "base/error.h"
#include "base/files/files.h"
#include "base/files/paths.h"
#include "base/text/plain_letters.h"
#include "base/text/unicode.h"
#include "formats/brother/pec.h"
#include "formats/brother/pes.h"
#include "formats/dst.h"
#include "formats/exp.h"
#include "formats/inf.h"
#include "formats/jef.h"
#include "formats/vp3/vp3.h"
#include "output/pen_stream.h"

namespace purnel {

std::vector<Rgb> block_colors(const StitchedDesign& design) {
  std::vector<Rgb> colors;
  for (const ColorBlock& block : design.blocks) colors.push_back(block.color);
  return colors;
}

Bytes write_machine_file(const StitchedDesign& design, std::string_view extension,
                         const WriterOptions& options) {
  std::string format = ascii_lower(extension);
  if (std::optional<int> max_step = format_max_step(format)) {
    std::vector<MachineStitch> stitches = lower_to_machine_stitches(design, options, *max_step).stitches;
    std::vector<Rgb> colors = block_colors(design);
    if (format == "pes") return write_pes(plain_letters(design.name), stitches, colors);
    if (format == "pec") return write_pec(plain_letters(design.name), stitches, colors);
    if (format == "dst") return write_dst(plain_letters(design.name), stitches);
    if (format == "exp") return write_exp(stitches);
    if (format == "jef") return write_jef(stitches, colors);
    if (format == "vp3") return write_vp3(stitches, colors);
  }
  if (format == "pen") return write_pen(design).bytes;
  throw Error("unknown machine format '." + format + "' (use pes, dst, exp, jef, vp3, pec or pen)");
}

std::vector<CompanionFile> companion_files(const StitchedDesign& design, std::string_view extension) {
  std::vector<CompanionFile> files;
  if (ascii_lower(extension) == "exp") files.push_back({"inf", write_inf(block_colors(design))});
  return files;
}

bool is_foreign_file(const std::filesystem::path& path, bool (*is_own)(ByteView)) {
  std::error_code unknown;
  if (!std::filesystem::exists(path, unknown)) return false;
  if (std::filesystem::is_other(path, unknown)) return true;  // a pipe would have us wait for ever
  return !is_own(with_context("reading " + path_text(path), [&] { return read_file(path); }));
}

CompanionPaths write_companion_files(const StitchedDesign& design, std::string_view extension,
                                     const std::filesystem::path& path) {
  CompanionPaths paths;
  for (const CompanionFile& file : companion_files(design, extension)) {
    std::filesystem::path target = path;
    target.replace_extension(file.extension);
    if (is_foreign_file(target, is_own_inf)) {
      paths.kept.push_back(target);
    } else {
      write_file(target, file.bytes);
      paths.written.push_back(target);
    }
  }
  return paths;
}

}  // namespace purnel
