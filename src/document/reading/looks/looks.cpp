#include "document/reading/looks/looks.h"

#include "document/markup/elements.h"
#include "document/reading/flatten.h"
#include "document/reading/looks/clipping.h"
#include "document/reading/looks/scraps.h"

namespace purnel {

std::optional<Box> shown_page(const SvgTree& tree) {
  const XmlNode& root = tree.xml().root();
  auto has = [&](const char* name) { return XmlDocument::attribute(root, name) != nullptr; };
  if (has("data-purnel") || has("data-quillomark")) return std::nullopt;
  if (!has("viewBox") && !(has("width") && has("height"))) return std::nullopt;
  return Box{{}, tree.page_size() * units_per_pixel};
}

void settle_looks(const SvgTree& tree, const std::optional<Box>& page, ReadObjects& read) {
  cut_to_clips(tree, read);
  if (page) leave_out_scraps(tree, *page, read);
}

}  // namespace purnel
