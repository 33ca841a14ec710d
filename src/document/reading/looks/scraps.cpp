#include "document/reading/looks/scraps.h"

#include <algorithm>

#include "base/budget.h"
#include "document/markup/elements.h"
#include "document/markup/layers.h"
#include "document/reading/inheritance.h"
#include "document/reading/looks/unseen.h"
#include "geom/box.h"

namespace purnel {

namespace {

/// Whether Purnel added it to the drawing, where it was asked to.
bool is_added(const XmlDocument& xml, const DesignObject& object) {
  for (std::uint32_t i = object.source.element; i != XmlNode::none; i = xml.node(i).parent) {
    if (is_wrapper_group_id(id_of(xml.node(i)))) return true;
  }
  return false;
}

}  // namespace

void leave_out_scraps(const SvgTree& tree, const Box& page, ReadObjects& read) {
  bool is_page_empty = true;
  std::vector<bool> stays(tree.nodes().size());
  std::vector<Box> reach_out;  // over the page's edge, or from there
  for (const DesignObject& object : read.objects) {
    const SvgNode& node = tree.node(object.source.node);
    Box box = grown(outline_box(object), node.stroke ? width_on_page(*node.stroke, node.transform) / 2 : 0);
    spend(static_cast<double>(reach_out.size()) / 8);
    // Details of what runs off the page belong to it.
    bool is_shown = overlap(box, page) || is_added(tree.xml(), object) ||
                    std::ranges::any_of(reach_out, [&](const Box& shown) { return overlap(box, shown); });
    if (is_shown && !(holds(page, box.min) && holds(page, box.max))) reach_out.push_back(box);
    if (is_shown && !is_switched_off(object.params)) is_page_empty = false;
    if (is_shown || is_asked_for(tree, object)) stays[object.source.node] = true;
  }
  if (is_page_empty) return;
  auto is_scrap = [&](const DesignObject& object) { return !stays[object.source.node]; };
  for (const DesignObject& object : read.objects) {
    if (is_scrap(object)) read.openings[object.source.node] = {};
  }
  if (const DesignObject* first = take_unseen(read, is_scrap)) {
    read.differences.push_back("Shapes beside the page" + as_example(*first) +
                               " aren't sewn. Move them onto the page, or make it larger.");
  }
}

}  // namespace purnel
