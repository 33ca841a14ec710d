#pragma once

#include <cstddef>
#include <optional>

#include "stitch/satin/sewing/satin_settings.h"

namespace purnel {

/// The needle positions of a column: its underlay, the way to the first top stitch, the top stitches.
/// Empty for something that isn't a column.
Polyline satin_column(const Column& column, const SatinSettings& settings, const ColumnEnds& ends);

struct SatinParts {
  Polyline plain;                     // sewn without the given ends
  std::optional<Polyline> with_ends;  // none when no end was given
  std::size_t top_start = 0;          // how many points of `plain` the top stitches cover
};

SatinParts satin_column_parts(const Column& column, const SatinSettings& settings, const ColumnEnds& ends);

/// From one top stitch to the next on the same rail, as the style has it.
double top_spacing(const SatinSettings& settings);

/// A column on its way to stitches.
struct SatinLayers {
  Polyline underlay_points;
  bool at_end = false;  // the underlay leaves the needle at the far end, so the top is sewn back
  Polyline top;         // before long stitches are cut
  Polyline reference;   // split satin only: `top` without short stitches
};

SatinLayers satin_layers(const Column& column, const SatinSettings& settings);

/// The top points as they are sewn: cut or bent as the settings say, and from the far end when `reverse`.
Polyline satin_top_stitches(const Polyline& top, const Polyline& reference, const SatinSettings& settings,
                            bool reverse);

}  // namespace purnel
