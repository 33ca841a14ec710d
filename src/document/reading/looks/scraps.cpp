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
  struct Placed {
    std::uint32_t node;
    Box box;
  };
  bool is_page_empty = true;
  std::vector<bool> stays(tree.nodes().size());
  std::vector<Placed> beside;
  std::vector<Box> run_off;  // the page
  for (const DesignObject& object : read.objects) {
    const SvgNode& node = tree.node(object.source.node);
    Box box = grown(outline_box(object), node.stroke ? width_on_page(*node.stroke, node.transform) / 2 : 0);
    bool is_shown = overlap(box, page) || is_added(tree.xml(), object);
    if (is_shown && !is_switched_off(object.params)) is_page_empty = false;
    if (is_shown || is_asked_for(tree, object)) {
      stays[object.source.node] = true;
      if (!(holds(page, box.min) && holds(page, box.max))) run_off.push_back(box);
    } else {
      beside.push_back({object.source.node, box});
    }
  }
  // What hangs together with a thing that runs off the page belongs to it.
  for (std::size_t i = 0; i < run_off.size() && !beside.empty(); ++i) {
    spend(static_cast<double>(beside.size()) / 8);
    std::erase_if(beside, [&](const Placed& placed) {
      if (!overlap(placed.box, run_off[i])) return false;
      stays[placed.node] = true;
      run_off.push_back(placed.box);
      return true;
    });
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
