#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "design/stitched_design.h"
#include "document/document_settings.h"
#include "formats/machine_stitch.h"
#include "params/machines/lock.h"

namespace purnel {

/// What every machine file is written with.
struct WriterOptions {
  double min_stitch = 0;  // 0.1 mm; 0 keeps every stitch
  LockSpec lock;
};

/// As the design itself asks for it. A minimum of 0.1 mm means none: designs from machine files have it, and
/// they keep every stitch.
WriterOptions writer_options(const DocumentSettings& settings);

/// Whose commands they are, from `first` up to the next owner's.
struct CommandOwner {
  std::size_t first = 0;
  std::optional<std::size_t> object;  // none for changes of thread and the end
};

/// A design in machine commands, and the objects that they were made for.
struct MachineStitchList {
  std::vector<MachineStitch> stitches;
  std::vector<CommandOwner> owners;
};

/// Turns needle points into what a machine does: whole 0.1 mm, no move longer than `max_step` in x or y,
/// locks where the thread begins and ends, cuts and changes of thread in between.
///
/// Points that are not finite are left out, and so are stitches shorter than the minimum. Nothing to sew
/// gives an empty list, without an end.
MachineStitchList lower_to_machine_stitches(const StitchedDesign& design, const WriterOptions& options,
                                            int max_step);

/// The whole 0.1 mm next to a needle point; nothing is sewn more than a metre from the middle.
Point on_grid(Point point);

/// A needle point that came too close to the one before it only because both were rounded moves by up to
/// 0.2 mm. `current` is where the needle is, `from` the same before rounding; `rounded` and `exact` are
/// the point to come.
Point nudge_for_min_stitch(Point current, Point from, Point rounded, Point exact, double min_stitch);

}  // namespace purnel
