/*
 * Goes through the nodes in order and turns each fill and stroke into an area on the page, first
 * of the node's own path, then of its letters. A fill is added before the stroke of the same path,
 * as the list runs from the bottom up.
 */
#include "document/reading/looks/colours/painted_areas.h"

#include <utility>

#include "document/reading/flatten.h"
#include "document/reading/objects.h"
#include "document/reading/pen_area.h"
#include "svg/text.h"

namespace purnel {

std::vector<PaintedArea> painted_areas(const SvgTree& drawing) {
  std::vector<PaintedArea> areas;
  std::vector<double> opacities = drawing.opacities();
  for (std::size_t i = 0; i < opacities.size(); ++i) {
    const SvgNode& node = drawing.nodes()[i];
    // `look` is the node itself or one element of its text, but transform and group opacity come
    // from the node in both cases.
    auto add = [&](const std::vector<PathCommand>& commands, const auto& look) {
      std::vector<LinePath> lines = flatten_path(commands, node.transform);
      if (look.fill) {
        FilledShape shape{{}, look.fill->rule};
        for (const LinePath& line : lines) shape.rings.push_back(line.points);
        areas.push_back({std::move(shape), node, look.fill->paint, look.fill->opacity * opacities[i]});
      }
      if (look.stroke) {
        areas.push_back({pen_area(lines, width_on_page(*look.stroke, node.transform)), node,
                         look.stroke->paint, look.stroke->opacity * opacities[i]});
      }
    };
    if (node.visible) add(node.commands, node);
    if (!node.text) continue;
    for (const TextOutline& outline : node.text->outlines)
      add(outline.commands, node.text->elements[outline.element]);
  }
  return areas;
}

}  // namespace purnel
