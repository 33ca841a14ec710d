/*
 * Looks up the thread for a colour in two steps: the design's own entry wins, else the chart is
 * searched, under a Brother chart with the colour that `choose_pec_threads` picked.
 */
#include "output/thread_names.h"

#include <algorithm>

#include "formats/brother/pec.h"
#include "output/machine_files.h"
#include "params/threads/thread_palettes.h"

namespace purnel {

ThreadNames::ThreadNames(const StitchedDesign& design, std::span<const DesignThread> own, ThreadRange chart)
    : own_(own), chart_(chart) {
  if (chart.kind != ThreadRange::Kind::Brother) return;
  std::vector<Rgb> colors = block_colors(design);
  std::vector<std::size_t> numbers = choose_pec_threads(colors);
  for (std::size_t i = 0; i < colors.size(); ++i) {
    // A colour that comes back in a later block keeps the pick of its first one.
    in_file_.try_emplace(colors[i], pec_thread_table()[numbers[i]].colour);
  }
}

const MachineThread& ThreadNames::operator[](Rgb color) {
  auto [known, is_new] = known_.try_emplace(color);
  if (is_new) known->second = find(color);
  return known->second;
}

MachineThread ThreadNames::find(Rgb color) const {
  auto own = std::ranges::find(own_, color, &DesignThread::color);
  if (own != own_.end()) {
    const MachineThread& thread = own->thread;
    // A thread without a name shows its code in that place, and the code field stays empty so that
    // it isn't printed twice.
    return thread.name.empty() ? MachineThread{thread.brand, "", thread.code} : thread;
  }
  auto in_file = in_file_.find(color);
  ThreadMatch match = thread_for_colour(chart_, in_file != in_file_.end() ? in_file->second : color);
  return {std::string(match.brand), std::string(match.code.value_or("")), std::string(match.name)};
}

}  // namespace purnel
