#include "document/reading/looks/scraps.h"

#include <algorithm>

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
  auto lies_beside = [&](const DesignObject& object) {
    return !overlap(grown(outline_box(object), object.outline.width / 2), page) &&
           !is_added(tree.xml(), object);
  };
  auto is_shown = [&](const DesignObject& object) {
    return !is_switched_off(object.params) && !lies_beside(object);
  };
  if (std::ranges::none_of(read.objects, is_shown)) return;
  if (const DesignObject* first = leave_out(tree, read, lies_beside)) {
    read.differences.push_back("Shapes beside the page" + as_example(*first) +
                               " aren't sewn. Move them onto the page, or make it larger.");
  }
}

}  // namespace purnel
