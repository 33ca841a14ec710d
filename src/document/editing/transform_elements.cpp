#include "document/editing/transform_elements.h"

#include "base/error.h"
#include "document/editing/drawn_path.h"
#include "document/markup/elements.h"
#include "document/markup/svg_values.h"
#include "document/markup/text_edits.h"
#include "document/reading/reload.h"
#include "svg/style/css_selector.h"

namespace purnel {

namespace {

/// What a transform of the design is to the element's parent.
Transform in_parent_frame(const Document& document, std::uint32_t element, const ElementTransform& wanted) {
  std::optional<Transform> parent = document.tree->parent_frame(element);
  if (!parent) throw Error(wanted.id + " isn't drawn (hidden?)");
  Transform to_design = design_frame(document, *parent);
  std::optional<Transform> from_design = to_design.inverse();
  if (!from_design) throw Error(wanted.id + " has a degenerate transform");
  return *from_design * wanted.transform * to_design;
}

TextEdit transform_edit(const XmlNode& element, const Transform& outer) {
  const XmlAttribute* old = plain_attribute(element, "transform");
  return old ? value_replacement(*old, matrix_text(outer * parse_transform_attr(old->value)))
             : attribute_insertion(element, "transform", matrix_text(outer));
}

}  // namespace

void transform_elements(Document& document, const std::vector<ElementTransform>& transforms) {
  const XmlDocument& xml = document.tree->xml();
  std::unordered_map<std::string_view, std::uint32_t> elements = id_index(xml);
  std::vector<TextEdit> edits;
  for (const ElementTransform& wanted : transforms) {
    auto found = elements.find(wanted.id);
    if (found == elements.end() || xml.node(found->second).from_entity)
      throw Error("element " + wanted.id + " not found");
    edits.push_back(
        transform_edit(xml.node(found->second), in_parent_frame(document, found->second, wanted)));
  }
  edit_source(document, std::move(edits));
}

}  // namespace purnel
