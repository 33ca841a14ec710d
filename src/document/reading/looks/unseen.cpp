#include "document/reading/looks/unseen.h"

#include <algorithm>

#include "base/text/printable.h"
#include "document/markup/unique_ids.h"
#include "document/reading/inheritance.h"

namespace purnel {

bool is_asked_for(const SvgTree& tree, const DesignObject& object) {
  if (!object.unasked_kind) return true;
  const XmlNode& element = tree.xml().node(object.source.element);
  auto has = [&](const char* name) { return XmlDocument::attribute(element, name) != nullptr; };
  if (object.part == ElementPart::Stroke) return has("data-purnel-stroke-stitches");
  return has("data-purnel-stitches") || has("data-purnel-photo");
}

const DesignObject* leave_out(const SvgTree& tree, ReadObjects& read,
                              const std::function<bool(const DesignObject&)>& is_unseen) {
  auto stays = [&](const DesignObject& object) { return !is_unseen(object) || is_asked_for(tree, object); };
  auto first = std::stable_partition(read.objects.begin(), read.objects.end(), stays);
  std::size_t known = read.unseen.size();
  std::move(first, read.objects.end(), std::back_inserter(read.unseen));
  read.objects.erase(first, read.objects.end());
  auto found = std::find_if(read.unseen.begin() + static_cast<std::ptrdiff_t>(known), read.unseen.end(),
                            [](const DesignObject& object) { return !is_switched_off(object.params); });
  return found == read.unseen.end() ? nullptr : &*found;
}

std::string as_example(const DesignObject& object) {
  if (object.id.empty() || generated_id_number(object.id) != 0) return "";
  return " (such as " + quoted_start(object.id) + ")";
}

}  // namespace purnel
