#pragma once

#include <polyclipping/clipper.hpp>

namespace purnel {

/// Spends what the polygon library is going to take for these rings, since it can't be stopped on its way.
///
/// It sweeps a line over them and walks all edges on that line at every corner, and each crossing makes a new
/// corner: a few thousand points that cross all over take minutes.
void spend_on_sweep(const ClipperLib::Paths& subject, const ClipperLib::Paths& clip);

/// The same for rings that mostly cross far from what is kept of them, where a crossing makes no corner.
void spend_on_sweep_of_tangle(const ClipperLib::Paths& rings);

/// The same for areas that are grown by `distance`, or shrunk when it is negative. Their moved edges cross
/// all over where details are smaller than that.
void spend_on_offset(const ClipperLib::Paths& areas, double distance);

}  // namespace purnel
