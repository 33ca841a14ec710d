#pragma once

#include <optional>
#include <set>
#include <string>
#include <vector>

#include "design/stitched_design.h"
#include "output/thread_names.h"
#include "params/colour.h"
#include "params/machines/hoop.h"
#include "params/threads/threads.h"

namespace purnel {

/// What a worksheet and a bundle's README say beyond the stitches.
struct WorksheetInput {
  std::string name;
  std::string fabric;
  std::vector<std::string> object_labels;  // by object index
  std::set<std::size_t> appliques;         // objects too
  std::vector<DesignThread> threads;
  ThreadRange thread_chart;  // in which the other colours are named
  std::optional<HoopSize> hoop;
  double stitches_per_minute = 400;
  Rgb background{255, 255, 255};
};

/// The page for the person at the machine: the design, each thread in its order with a picture of what it
/// sews, and how long it takes. One HTML file without anything outside it, for paper, screen and phone.
std::string worksheet_html(const StitchedDesign& design, const WorksheetInput& input);

}  // namespace purnel
