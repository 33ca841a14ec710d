#include "commands/steps/design_summary.h"

#include <fmt/core.h>
#include <fmt/ranges.h>

#include "base/text/printable.h"
#include "commands/steps/messages.h"
#include "document/attributes/id_words.h"
#include "document/object_labels.h"

namespace purnel {

namespace {

std::size_t stitch_count(const ColorBlock& block) {
  std::size_t count = 0;
  for (const StitchRun& run : block.runs) count += run.points.size();
  return count;
}

}  // namespace

std::vector<std::string> object_summaries(const Document& document) {
  std::vector<std::string> labels = object_labels(document.objects);
  for (std::size_t i = 0; i < labels.size(); ++i) {
    auto display = document.group_names.find(document.objects[i].name);
    if (display == document.group_names.end()) continue;
    std::string words = abridged(fmt::format("{}", fmt::join(id_name_words(display->first), " ")));
    if (!words.empty() && labels[i].starts_with(words))
      labels[i].replace(0, words.size(), abridged(display->second));
  }
  return labels;
}

void print_stitch_summary(const StitchedDesign& design) {
  Box extent = design.extent().value_or(Box());
  std::size_t stitches = 0, trims = 0;
  for (const ColorBlock& block : design.blocks) {
    stitches += stitch_count(block);
    for (const StitchRun& run : block.runs) trims += run.trim_before;
  }
  say("{:.1f} × {:.1f} mm, {} stitches, {} colors, {} trims", (extent.max.x - extent.min.x) / 10,
      (extent.max.y - extent.min.y) / 10, stitches, design.blocks.size(), trims);
  for (std::size_t i = 0; i < design.blocks.size(); ++i) {
    const ColorBlock& block = design.blocks[i];
    say("  color {}: {}, {} stitches", i + 1, hex_text(block.color), stitch_count(block));
  }
}

}  // namespace purnel
