#pragma once

#include <map>
#include <span>

#include "design/stitched_design.h"
#include "formats/machine_design.h"
#include "params/colour.h"
#include "params/threads/threads.h"

namespace purnel {

/// A thread that the design itself names for one of its colours.
struct DesignThread {
  Rgb color;
  MachineThread thread;
};

/// How the person at the machine finds the thread for each of a design's colours: as the design names it,
/// else as a PES does. What it found is remembered, for looking through all charts takes a while.
class ThreadNames {
 public:
  /// `own` has to outlive it.
  ThreadNames(const StitchedDesign& design, std::span<const DesignThread> own, ThreadRange chart);

  /// Its name is only empty where the design gives neither name nor code.
  const MachineThread& operator[](Rgb color);

 private:
  MachineThread find(Rgb color) const;

  std::span<const DesignThread> own_;
  ThreadRange chart_;
  std::map<Rgb, Rgb> in_file_;  // which of Brother's colours a PES has for each of the design's
  std::map<Rgb, MachineThread> known_;
};

}  // namespace purnel
