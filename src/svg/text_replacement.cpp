/*
 * Makes the tree of a changed document out of an existing one, by copying its nodes, putting the
 * newly laid out text in the place of the old one and translating the element numbers that nodes,
 * paints and text paths hold.
 */
#include "svg/text_replacement.h"

#include <utility>

#include "svg/style/css_selector.h"
#include "svg/text.h"
#include "svg/tree.h"

namespace purnel {

namespace {

/// Changes every number by which a node names an element of the XML.
template <class Renumbered>
void renumber(SvgNode& node, const Renumbered& renumbered) {
  auto renumber_paints = [&](auto& painted) {
    if (painted.fill) painted.fill->paint.server = renumbered(painted.fill->paint.server);
    if (painted.stroke) painted.stroke->paint.server = renumbered(painted.stroke->paint.server);
  };
  auto renumber_path = [&](std::optional<TextOnPath>& on_path) {
    if (!on_path) return;
    const TextPath& path = *on_path->path;
    // The commands already have the path's transform applied, so a second one must change nothing.
    on_path->path =
        std::make_shared<const TextPath>(path.commands(), Transform{}, renumbered(path.element()));
  };
  node.element = renumbered(node.element);
  node.clip_path = renumbered(node.clip_path);
  node.mask = renumbered(node.mask);
  renumber_paints(node);
  if (!node.text) return;
  // The text is shared and constant, so a copy is renumbered and the old tree keeps its own.
  SvgText text = *node.text;
  for (TextElement& element : text.elements) {
    renumber_paints(element);
    renumber_path(element.on_path);
  }
  for (TextChunk& chunk : text.chunks) renumber_path(chunk.on_path);
  node.text = std::make_shared<const SvgText>(std::move(text));
}

}  // namespace

SvgTree SvgTree::with_text(std::shared_ptr<const XmlDocument> xml, const TextReplacement& replacement,
                           const SvgNode& text) const {
  SvgTree tree;
  tree.xml_ = std::move(xml);
  tree.page_size_ = page_size_;
  tree.nodes_ = nodes_;
  for (std::uint32_t i = 0; i < tree.nodes_.size(); ++i) {
    SvgNode& node = tree.nodes_[i];
    if (node.element == replacement.old_element) {
      node = text;  // its guide stands as far before it as it did where it was laid out
      // Numbers keep their distance from the text: a guide at 7 before a text at 9 becomes 19 when
      // the text moves to 21.
      renumber(node, [&](std::uint32_t element) {
        return element == XmlNode::none ? element : element - text.element + replacement.new_element;
      });
    } else {
      renumber(node, [&](std::uint32_t element) { return replacement.renumbered(element); });
    }
    // The keys are views, so they must come from the new document, which the tree holds. The node
    // has to be renumbered by then; of equal ids the first stays.
    if (!node.id.empty())
      tree.nodes_by_id_.emplace(plain_attribute(tree.xml_->node(node.element), "id")->value, i);
  }
  for (const auto& [element, frame] : frames_) tree.frames_.emplace(replacement.renumbered(element), frame);
  return tree;
}

}  // namespace purnel
