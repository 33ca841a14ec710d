/*
 * Writes the plain text that goes with a bundle of machine files, and recognises such a text
 * again. `readme_text` builds it from top to bottom and leaves out the parts it has nothing for,
 * such as the size of a design without an extent. `is_own_readme` looks only for the ending of the
 * title and for the last line, so changing either constant makes readmes already written count as
 * someone else's.
 */
#include "output/readme.h"

#include <fmt/format.h>

#include "base/numbers.h"
#include "base/text/printable.h"
#include "base/text/unicode.h"
#include "checks/hoop_fit.h"

namespace purnel {

namespace {

constexpr std::string_view title_end = ": machine embroidery files\n";
constexpr std::string_view last_line = "\nMade with Purnel.\n";

std::string size_line(const StitchedDesign& design, const Box& bounds) {
  std::size_t stitches = 0;
  for (const ColorBlock& block : design.blocks) {
    // Counts all points of the runs, the first of each included.
    for (const StitchRun& run : block.runs) stitches += run.points.size();
  }
  Point size = (bounds.max - bounds.min) / 10;
  return fmt::format("Size {} x {} mm, {} stitches, {} color{}.\n\n", fixed_text(size.x, 1),
                     fixed_text(size.y, 1), stitches, design.blocks.size(),
                     design.blocks.size() == 1 ? "" : "s");
}

/// "  Rose.pes   Brother, …", all names as wide as the longest, which is as long as any: extensions have
/// three letters.
std::string format_lines(std::string_view stem) {
  std::string lines;
  // Four more for the dot and the extension: "Rose" gives 8, as wide as "Rose.pes". Characters are
  // counted, not bytes, so that names with accents line up as well.
  std::string blank(character_count(stem) + 4, ' ');
  for (const BundleFormat& format : bundle_formats) {
    lines += fmt::format("  {}.{}   {}\n", stem, format.extension, format.machines);
    if (format.extension == "exp") {
      lines +=
          fmt::format("  {}   (with {}.inf beside it: the thread colors a Bernina reads)\n", blank, stem);
    }
  }
  return lines;
}

}  // namespace

std::string readme_text(const StitchedDesign& design, std::string_view stem, const WorksheetInput& about,
                        bool has_worksheet, bool has_picture) {
  std::string text = std::string(stem) + std::string(title_end);
  // The text is only the title so far, and the line break at its end isn't underlined: "Rose:
  // machine embroidery files" gets 30 signs. Anything added before this would lengthen the line.
  text += std::string(character_count(text) - 1, '=') + "\n\n";
  // The extent is in 0.1 mm; `size_line` turns 1234 x 800 into "123.4 x 80.0".
  if (std::optional<Box> bounds = design.extent()) text += size_line(design, *bounds);
  if (about.hoop && is_too_large(design, *about.hoop)) {
    text += fmt::format("It is too large for a hoop of {} x {} mm.\n\n", short_number_text(about.hoop->width),
                        short_number_text(about.hoop->height));
  }
  text += "Which file for your machine: use the one your machine reads, and\nleave the others.\n\n";
  text += format_lines(stem);
  text +=
      "\nDST holds no thread colors: the machine shows colors of its own,\nso go by the ones listed below.\n";
  if (!design.blocks.empty()) text += "\nThread colors, in the order they're sewn:\n\n";
  ThreadNames threads(design, about.threads, about.thread_chart);
  for (std::size_t i = 0; i < design.blocks.size(); ++i) {
    Rgb color = design.blocks[i].color;
    const MachineThread& thread = threads[color];
    // Numbered from 1 and padded to two places, so that the colours stay in one column up to 99
    // blocks.
    text += fmt::format("  {:>2}. #{:02X}{:02X}{:02X}", i + 1, color.r, color.g, color.b);
    // Each word brings the separator before it, and an empty word drops both. Name "Red", brand
    // "Acme" and code "12" give "  Red, Acme 12"; without the brand it's "  Red 12".
    for (auto [before, word] : {std::pair("  ", &thread.name), {", ", &thread.brand}, {" ", &thread.code}})
      if (!word->empty()) text += before + abridged(*word);
    text += '\n';
  }
  if (has_worksheet || has_picture) text += "\nAlso here:\n\n";
  if (has_worksheet) {
    text += fmt::format("  {} worksheet.html\n", stem);
    text +=
        "      The production worksheet: each color stop, its thread and\n"
        "      stitches. Open it in a browser to print it, or save it as a PDF.\n";
  }
  if (has_picture) text += fmt::format("  {}.png\n      A picture of the sewn design.\n", stem);
  text +=
      "\nTo sew: copy the file to a USB stick (or the machine's own app or\n"
      "cable), put it in the machine, and hoop the fabric with stabilizer.\n";
  return text + std::string(last_line);
}

bool is_own_readme(ByteView bytes) {
  std::string_view text = as_text(bytes);
  // An empty file, or one without a line break, is never taken for a readme.
  std::size_t first_line = text.find('\n');
  // The line break belongs to the first line here because `title_end` has it too. Changes between
  // the two ends go unnoticed, but a single character added after the last line makes the file
  // foreign.
  return first_line != std::string_view::npos && text.substr(0, first_line + 1).ends_with(title_end) &&
         text.ends_with(last_line);
}

}  // namespace purnel
