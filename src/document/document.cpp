#include "document/document.h"

#include <atomic>

#include "document/markup/parse.h"

namespace purnel {

ObjectKey key_of(const DesignObject& object) {
  return {object.id, object.part, object.copy};
}

std::uint64_t next_generation() {
  static std::atomic<std::uint64_t> generation_counter{1};
  return generation_counter.fetch_add(1);
}

std::shared_ptr<const SvgTree> parsed_tree(const Document& document) {
  return document.tree ? document.tree : parse_svg_tree(as_bytes(document.source));
}

Transform root_transform(const Document& document) {
  return parsed_tree(document)->root_frame();
}

}  // namespace purnel
