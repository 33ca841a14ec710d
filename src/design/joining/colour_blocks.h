#pragma once

#include <cstddef>
#include <span>

#include "design/joining/sewn_section.h"

namespace purnel {

/// Opens the colour blocks of a section, and only where the thread has to be changed or the machine has to
/// stop.
class ColourBlocks {
 public:
  ColourBlocks(SewnSection& section, bool stop_wanted) : section_(section), stop_wanted_(stop_wanted) {}

  /// The machine stops before whatever is sewn next, if anything was sewn before it.
  void stop_before_next() { stop_wanted_ = true; }
  bool is_stop_wanted() const { return stop_wanted_; }

  /// From here on these objects are sewn in this colour.
  void sew_in(Rgb colour, std::span<const std::size_t> objects);

  /// Starts a run in the current block, after a cut or a jump; the first one of a block needs neither.
  void start_run(Polyline points, std::size_t object, bool trim_before);

  /// Takes away a last block in which nothing was sewn after all.
  void drop_empty_block();

 private:
  SewnSection& section_;
  bool stop_wanted_;
};

}  // namespace purnel
