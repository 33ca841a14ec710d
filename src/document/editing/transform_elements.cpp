/*
 * Turns transforms given in the design's frame into new `transform` attributes in the source text.
 * Each one is brought into the frame of the element's parent and put on top of the transform that
 * the element has already. Where CSS may have a say, the transform as drawn is the base, and the
 * style that produced it is cleared away. The edits are gathered for all elements and applied in a
 * single call at the end, so an error on the way leaves the document untouched.
 */
#include "document/editing/transform_elements.h"

#include "base/error.h"
#include "base/text/unicode.h"
#include "document/markup/elements.h"
#include "document/markup/svg_values.h"
#include "document/markup/text_edits.h"
#include "document/reading/page.h"
#include "document/reading/reload.h"
#include "svg/style/css_declarations.h"
#include "svg/style/css_selector.h"
#include "svg/style/style_guard.h"

namespace purnel {

namespace {

/// What a transform of the design is to the element's parent.
Transform in_parent_frame(const Document& document, std::uint32_t element, const ElementTransform& wanted) {
  std::optional<Transform> parent = document.tree->parent_frame(element);
  if (!parent) throw Error(wanted.id + " isn't drawn (hidden?)");
  Transform to_design = design_frame(document, *parent);
  std::optional<Transform> from_design = to_design.inverse();
  if (!from_design) throw Error(wanted.id + " has a degenerate transform");
  // Read from right to left: out of the parent's frame into the design's, the wanted transform,
  // and back. If the parent doubles everything, a shift by 10 in the design becomes one by 5: p
  // goes to 2p, 2p + 10 and p + 5.
  return *from_design * wanted.transform * to_design;
}

TextEdit attribute_edit(const XmlNode& element, std::string_view name, std::string_view value) {
  const XmlAttribute* old = plain_attribute(element, name);
  return old ? value_replacement(*old, value) : attribute_insertion(element, name, value);
}

/// Whether more than its attribute `transform` may have a say in where the element lies.
bool may_be_placed_by_style(const XmlNode& element, const StyleGuard& guard) {
  // The search in the style is deliberately loose: `text-transform` matches too. A needless yes
  // does no harm to the place, since the transform as drawn then serves as the base.
  return guard.may_transform() || plain_attribute(element, "transform-origin") ||
         ascii_lower(value_of(element, "style")).find("transform") != std::string::npos;
}

/// From each drawn element's units to its parent's, whatever says so.
std::unordered_map<std::uint32_t, Transform> drawn_transforms(const SvgTree& tree) {
  std::unordered_map<std::uint32_t, Transform> transforms;
  for (const SvgNode& group : tree.nodes()) {
    // A group that is flattened has no inverse, so its children get no entry here.
    std::optional<Transform> into_group = group.children.empty() ? std::nullopt : group.transform.inverse();
    if (!into_group) continue;
    for (std::uint32_t child : group.children) {
      const SvgNode& node = tree.node(child);
      // The node transforms lead all the way to the root, so the inverse of the group's takes its
      // share off again. What remains includes the effect of style rules and origins.
      if (tree.xml().node(node.element).parent == group.element)  // else it is a copy
        transforms.emplace(node.element, *into_group * node.transform);
    }
  }
  return transforms;
}

/// Without `transform`, `transform-origin` and `transform-box`.
std::string style_without_transform(std::string_view style) {
  // Comments go first, so that a semicolon inside one doesn't cut a declaration in two.
  std::string declarations = without_css_comments(style), kept;
  for (std::string_view rest = declarations; !rest.empty();) {
    std::string_view declaration = rest.substr(0, find_css_mark(rest, ";"));
    // The 1 is for the semicolon, which the last declaration may lack. "fill:red;
    // Transform:none;stroke:blue" leaves "fill:red;stroke:blue".
    rest.remove_prefix(std::min(declaration.size() + 1, rest.size()));
    if (!ascii_lower(trim(declaration)).starts_with("transform"))
      kept.append(kept.empty() ? "" : ";").append(declaration);
  }
  return kept;
}

/// Sees to it that the element's new attribute `transform` isn't overruled.
void silence_style(const Document& document, const XmlNode& element, const Transform& transform,
                   const StyleGuard& guard, std::vector<TextEdit>& edits) {
  // The transform as drawn has the origin worked in already; left in place, it would act a second
  // time.
  if (const XmlAttribute* origin = plain_attribute(element, "transform-origin"))
    edits.push_back(attribute_removal(*origin, document.source));
  std::string style = style_without_transform(value_of(element, "style"));
  guard.repeat_transform(style, transform);
  // Compared after both steps, so a style that comes out as it was gets no edit.
  if (style != value_of(element, "style")) edits.push_back(attribute_edit(element, "style", style));
}

}  // namespace

void transform_elements(Document& document, const std::vector<ElementTransform>& transforms) {
  // The index, the drawn transforms and the gathered edits all refer to this XML, so the document
  // must not change before the loop is over.
  const XmlDocument& xml = document.tree->xml();
  std::unordered_map<std::string_view, std::uint32_t> elements = id_index(xml);
  std::unordered_map<std::uint32_t, Transform> drawn = drawn_transforms(*document.tree);
  StyleGuard guard(xml);
  std::vector<TextEdit> edits;
  for (const ElementTransform& wanted : transforms) {
    // An element that stems from an entity is treated as missing.
    auto found = elements.find(wanted.id);
    if (found == elements.end() || xml.node(found->second).from_entity)
      throw Error("element " + wanted.id + " not found");
    const XmlNode& element = xml.node(found->second);
    Transform transform = in_parent_frame(document, found->second, wanted);
    auto as_drawn = drawn.find(found->second);
    if (as_drawn != drawn.end() && may_be_placed_by_style(element, guard)) {
      // The element's own transform acts first, then the wanted one. The drawn transform already
      // covers the old attribute, which is therefore replaced and not multiplied in again.
      transform = transform * as_drawn->second;
      edits.push_back(attribute_edit(element, "transform", matrix_text(transform)));
      silence_style(document, element, transform, guard, edits);
    } else {
      const XmlAttribute* old = plain_attribute(element, "transform");
      if (old) transform = transform * parse_transform_attr(old->value);
      edits.push_back(attribute_edit(element, "transform", matrix_text(transform)));
    }
  }
  edit_source(document, std::move(edits));
}

}  // namespace purnel
