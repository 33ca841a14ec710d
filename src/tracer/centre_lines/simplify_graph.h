#pragma once

#include <optional>

#include "tracer/centre_lines/box_mask.h"
#include "tracer/centre_lines/line_graph.h"

// Which of a skeleton's lines did the pen draw? Thinning adds spurs, and splits a crossing into two forks.

namespace purnel {

/// Removes spurs and tiny loops, makes one junction of two that are one crossing, and joins edges where only
/// two meet. Nodes that fall out of use stay in the list.
void simplify_graph(CentreLineGraph& graph, std::optional<double> line_width);

/// The simplified graph of a mask with an empty border. `line_width` is the widest stroke that is traced as a
/// line; without one, branches as short as the bar of a small "t" stay too, and a junction is merged only
/// once. None when it has too many lines.
std::optional<CentreLineGraph> build_centre_line_graph(BoxMask mask, const DistanceOfCell& distance_of,
                                                       std::optional<double> line_width);

}  // namespace purnel
