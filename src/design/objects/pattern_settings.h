#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "document/design_object.h"
#include "stitch/fill/row_fill.h"
#include "stitch/photo/photo_settings.h"

// What the patterned kinds need, with the defaults for what an object leaves open.

namespace purnel {

/// The drawing that an object repeats; none when it has no size or nothing that can be sewn.
std::optional<Motif> object_motif(const DesignObject& object);

/// Stripes of a tartan with their widths in mm; two shades of `thread` for an object without a sett.
std::vector<std::pair<Rgb, double>> tartan_sett(const DesignObject& object, Rgb thread);

/// The satin over the edge of an appliqué.
struct AppliqueCover {
  double width = 0;         // 0.1 mm
  double share_inside = 0;  // how much of it lies on the cloth that is sewn on
};
AppliqueCover applique_cover(const Params& params);

/// The photo's own frame gives its size.
PhotoSettings photo_object_settings(const DesignObject& object);

}  // namespace purnel
