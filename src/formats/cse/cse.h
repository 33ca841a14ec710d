#pragma once

#include "base/bytes.h"
#include "formats/machine_design.h"

// CSE, for machines with a Coloreel unit, which colours one white thread as it sews. A zip of a DST and of
// XML that says which colour the thread has from which stitch on. Elements are known by their names alone, in
// any case and at any depth; names of files count without their folders.
//
//   Manifest.xml       StitchData: the name of the DST
//                      Palette: the name of the palette; without it, "Palette.xml"
//                      Thread: the name of a thread's file, for each stretch between two changes of thread
//   the palette        LabColor with an `id`, and in it L, A and B under D50
//                      Gradient with an `id`, and GradientStops with a Position, 0 to 1, and a Swatch: an id
//                      Striped with an `id`, and elements named "…Stripe" with a Swatch
//   a thread's file    Sections with a StartStitch and a Swatch
//
// Stitches count from 0, over the whole design or from the start of each thread: then later threads have a
// section that starts at 0 too.

namespace purnel {

/// Each colour becomes a block. Throws an `Error` when there are no stitches to be had.
MachineDesign read_cse(ByteView bytes);

}  // namespace purnel
