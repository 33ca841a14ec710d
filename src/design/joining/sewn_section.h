#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "design/stitched_design.h"

namespace purnel {

/// Where the thread is between two objects, and what was asked for the next one. All that one object
/// leaves to another.
struct ThreadState {
  enum class Join : std::uint8_t { Jump, Run, Trim };

  std::optional<Point> needle;  // none before the first stitch
  bool is_on_dot = false;       // of a word that was turned into paths
  std::optional<Rgb> colour;    // of the block that is being sewn
  bool stop_wanted = false;     // the machine has to stop before anything else is sewn
  Join join_mode = Join::Trim;
  bool asked_for = false;  // a trim before the next piece, even where travel would do
  bool stop_pending = false;

  friend bool operator==(const ThreadState&, const ThreadState&) = default;
};

/// The stitches of one object, joined, as a piece of a design that has still to be put in its place.
///
/// When the thread comes out of an earlier block, the first block goes on with that one, and its first run
/// begins with the needle point where the thread already is.
struct SewnSection {
  StitchedDesign design;  // without the lists that have an entry for each object
  bool continues = false;
  std::vector<std::pair<std::size_t, std::size_t>> stitch_counts;  // of objects
  std::string report;                                              // for standard error
  ThreadState after;
};

/// An empty section that goes on from where the thread is.
SewnSection begin_section(const ThreadState& state);

void append_section(StitchedDesign& design, SewnSection section);

}  // namespace purnel
