#include "commands/steps/worksheet_input.h"

#include <map>

#include "commands/steps/design_summary.h"
#include "design/plan_settings.h"

namespace purnel {

namespace {

/// For colours that tell a machine file's blocks apart and aren't its own.
const MachineThread no_thread{"", "", "No color in the file"};

/// The threads that the design's file names, in the order in which its objects first show their colours.
std::vector<DesignThread> design_threads(const Document& document) {
  std::vector<Rgb> colors;
  std::map<Rgb, const MachineThread*> threads;  // null until an object names the thread of its colour
  for (const DesignObject& object : document.objects) {
    auto [known, is_new] = threads.try_emplace(object.thread_rgb, nullptr);
    if (is_new) colors.push_back(object.thread_rgb);
    auto named = document.threads.find(object.id);
    if (known->second || named == document.threads.end()) continue;
    const ThreadAttr& thread = named->second;
    if (!thread.colour && object.thread_rgb == object.svg_rgb) known->second = &no_thread;
    if (thread.thread && thread.colour == object.thread_rgb) known->second = &*thread.thread;
  }
  std::vector<DesignThread> found;
  for (Rgb color : colors) {
    if (const MachineThread* thread = threads.at(color)) found.push_back({color, *thread});
  }
  return found;
}

}  // namespace

WorksheetInput worksheet_input(const Document& document, HoopSize hoop) {
  WorksheetInput input;
  input.name = document.name;
  input.fabric = plan_settings(document).fabric.label;
  input.object_labels = object_summaries(document);
  input.threads = design_threads(document);
  for (std::size_t i = 0; i < document.objects.size(); ++i) {
    if (kind_of(document.objects[i].params) == StitchKind::Applique) input.appliques.insert(i);
  }
  input.hoop = hoop;
  return input;
}

}  // namespace purnel
