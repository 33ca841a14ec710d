#include "svg/tree.h"

#include <utility>

#include "base/compression.h"
#include "base/error.h"
#include "base/unicode.h"
#include "svg/tree_builder.h"

namespace purnel {

namespace {

constexpr std::size_t most_unpacked_bytes = 400'000'000;

}  // namespace

SvgTree SvgTree::parse(ByteView bytes) {
  Bytes unpacked;
  if (bytes.size() >= 2 && bytes[0] == 0x1f && bytes[1] == 0x8b) {
    unpacked = gunzip(bytes, most_unpacked_bytes);
    bytes = unpacked;
  }
  if (!is_utf8(as_text(bytes))) throw Error("the text is not UTF-8");
  return build(std::make_shared<const XmlDocument>(XmlDocument::parse(as_text(bytes))));
}

SvgTree SvgTree::build(std::shared_ptr<const XmlDocument> xml) {
  return SvgTreeBuilder(std::move(xml)).build();
}

SvgTree SvgTree::content_of(std::uint32_t element) const {
  return SvgTreeBuilder(xml_).build_content(element);
}

const SvgNode* SvgTree::find(std::string_view id) const {
  auto found = nodes_by_id_.find(id);
  return found == nodes_by_id_.end() ? nullptr : &nodes_[found->second];
}

std::optional<Transform> SvgTree::parent_frame(std::uint32_t element) const {
  auto found = frames_.find(xml_->node(element).parent);
  if (found == frames_.end()) return std::nullopt;
  return found->second;
}

}  // namespace purnel
