#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "svg/style/style_guard.h"
#include "svg/tree.h"

namespace purnel {

/// What has to be known of another text that the drawing becomes part of.
struct SvgWriting {
  /// Begins the ids of what it defines. Where the text becomes part of another one, no id there may begin so.
  std::string paint_prefix = "paint-";

  /// For the style rules of that other text.
  StyleGuard guard;

  /// What shows of some nodes, in pixels, where others show whole. Those with nothing to show aren't written.
  std::map<std::uint32_t, SvgOpening> openings = {};
};

/// The drawing as SVG text that stands for itself: coordinates are pixels, text stays text, shapes are paths,
/// both with all that their look hangs on, so that neither style rules nor inherited colours around it change
/// them. Ids stay, as do the `data-` attributes that carry stitches, threads and settings. Groups that stand
/// for a `use`, an `a` or a page get ids that no object lists among its groups.
///
/// Below the root stand `defs`, if there are gradients or paths for text, and what is drawn, under one more
/// group where the page has a scale or an origin of its own.
std::string svg_text(const SvgTree& tree, const SvgWriting& how = {});

/// The value of a `d` attribute: "M10 20 L30 40 Z".
std::string write_path_data(const std::vector<PathCommand>& commands, int most_decimals);

}  // namespace purnel
