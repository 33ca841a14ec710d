#pragma once

#include <functional>
#include <optional>
#include <span>

#include "geom/point.h"
#include "geom/winding.h"
#include "params/threads/colour_difference.h"

namespace purnel {

/// How much of a thread shows on another colour, from 0 to 1.
double exposure(const Lab& thread, Rgb ground);

/// Something already sewn: where it lies and in which colour.
struct ColouredArea {
  const WindingIndex* area;
  Rgb colour;
};

/// What travel stitches lie on, and so how much they show.
struct VisibilityInputs {
  std::span<const ColouredArea> sewn;      // the first one that holds a point is what the eye sees there
  const WindingIndex* own_area = nullptr;  // travel shows in full on what is being sewn
  Rgb cloth;
  Rgb thread;
};

/// How long travel may be that shows this much: 0 not at all, 1 in full.
using AllowedLength = std::function<double(double exposure)>;

/// The length of thread that the eye sees, stretches that show half counting half. What `is_hidden` says
/// is sewn over later doesn't count.
double travel_visibility(const VisibilityInputs& ground, std::span<const Polyline> lines,
                         const std::function<bool(Point)>& is_hidden);

/// A way on which the thread blends in, so that every stretch, measured by the length that is allowed for
/// what shows of it, stays within one whole. It starts with `from` and ends with `to`.
std::optional<Polyline> travel_colour_samples(const VisibilityInputs& ground, Point from, Point to,
                                              const AllowedLength& allowed, double longest);

}  // namespace purnel
