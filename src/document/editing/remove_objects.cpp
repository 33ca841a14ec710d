/*
 * Takes objects out of the design's list and their traces out of its SVG text. `remove_objects`
 * splits the list into what stays and what goes, then picks for each removed object one of three
 * ways: cut its element, switch off its stroke, or note it in `removed_parts`. The text edits are
 * gathered against the old source and tree and applied together. Only then is the tree parsed
 * anew, and the remaining objects find their elements again by id, so an id borne by two elements
 * can't be used for editing.
 */
#include "document/editing/remove_objects.h"

#include <algorithm>
#include <array>
#include <set>
#include <string>
#include <unordered_map>
#include <utility>

#include "base/error.h"
#include "base/text/unicode.h"
#include "document/markup/elements.h"
#include "document/markup/parse.h"
#include "document/markup/text_edits.h"
#include "document/reading/reload.h"
#include "svg/style/css_selector.h"
#include "svg/text.h"

namespace purnel {

namespace {

/// Elements that an edit can tell apart by their id.
std::unordered_map<std::string_view, std::uint32_t> own_ids(const XmlDocument& xml) {
  // The keys are views into `xml`, so the map must not outlive the tree that it was made from.
  std::unordered_map<std::string_view, std::uint32_t> elements;
  std::set<std::string_view> shared;
  for (std::uint32_t i = 0; i < xml.nodes().size(); ++i) {
    std::string_view id = id_of(xml.node(i));
    if (id.empty()) continue;
    // Shared ids are erased after the loop, not on the spot: with three elements called `a`,
    // erasing at the second would let the third in as if it were the only one.
    if (!elements.emplace(id, i).second || xml.node(i).from_entity) shared.insert(id);
  }
  for (std::string_view id : shared) elements.erase(id);
  return elements;
}

/// Paths that other objects hang on: their markers, and text that runs along them.
std::set<std::uint32_t> carrying_elements(const SvgTree& tree) {
  std::set<std::uint32_t> carriers;
  for (const SvgNode& node : tree.nodes()) {
    bool holds_markers = node.kind == SvgNode::Kind::Group && is_shape_element(tree.xml().node(node.element));
    if (holds_markers && !node.children.empty()) carriers.insert(node.element);
    if (!node.text) continue;
    for (const TextElement& element : node.text->elements) {
      // Cutting this path would leave the text that runs along it without a line to follow.
      if (element.on_path) carriers.insert(element.on_path->path->element());
    }
  }
  return carriers;
}

// For other elements with a fill that stays, such as `text`, a removed stroke is kept away by
// `removed_parts` instead.
bool can_lose_its_stroke(const XmlNode& element) {
  constexpr std::array<std::string_view, 6> names{"path", "rect", "circle", "ellipse", "polygon", "polyline"};
  return std::find(names.begin(), names.end(), element.name) != names.end();
}

/// What the style says but for everything about the stroke, which is off.
std::string style_without_stroke(std::string_view style) {
  std::string text;
  for (std::string_view declaration : split(style, ';')) {
    declaration = trim(declaration);
    std::string_view name = trim(declaration.substr(0, declaration.find(':')));
    // The prefix takes `stroke-width` and its like along, in any case of letters: `fill:red;
    // Stroke-Width:2` becomes `fill:red;stroke:none`.
    if (declaration.empty() || ascii_lower(name).starts_with("stroke")) continue;
    text.append(declaration).append(";");
  }
  return text + "stroke:none";
}

// Works through the style because a style declaration wins over a `stroke` attribute, which can
// therefore stay.
TextEdit stroke_off(const XmlNode& element) {
  if (const XmlAttribute* style = plain_attribute(element, "style")) {
    return {style->value_range.start, style->value_range.end,
            xml_escape(style_without_stroke(style->value), '\'')};
  }
  // The element must have an id, which holds for those from `own_ids`. The new attribute goes
  // right before it, hence the space at the end.
  std::size_t place = id_attribute(element)->whole.start;
  return {place, place, "style=\"stroke:none\" "};
}

/// The objects are still the same, but their elements have moved up in the text.
void find_elements_again(Document& document) {
  // Element numbers count nodes, so each node cut away shifts those after it. An object whose id
  // is shared, or comes from an entity, gets `XmlNode::none`.
  std::unordered_map<std::string_view, std::uint32_t> elements = own_ids(document.tree->xml());
  for (std::vector<DesignObject>* objects : {&document.objects, &document.unseen}) {
    for (DesignObject& object : *objects) {
      auto found = elements.find(object.id);
      object.source.element = found == elements.end() ? XmlNode::none : found->second;
    }
  }
}

}  // namespace

void remove_objects(Document& document, std::vector<std::size_t> indices) {
  if (indices.empty()) return;
  // Sorting puts the largest index last for the check below and makes the binary search possible.
  // An index given twice does no harm.
  std::sort(indices.begin(), indices.end());
  if (indices.back() >= document.objects.size()) throw Error("no object " + std::to_string(indices.back()));

  std::vector<DesignObject> kept;
  std::vector<DesignObject> removed;
  for (std::size_t i = 0; i < document.objects.size(); ++i) {
    bool goes = std::binary_search(indices.begin(), indices.end(), i);
    (goes ? removed : kept).push_back(std::move(document.objects[i]));
  }
  // Filled only once `kept` is complete: the views point into its ids, and a growing vector would
  // move short strings away from under them.
  std::set<std::pair<std::string_view, ElementPart>> kept_parts;
  for (const DesignObject& object : kept) kept_parts.emplace(object.id, object.part);

  const XmlDocument& xml = document.tree->xml();
  std::unordered_map<std::string_view, std::uint32_t> elements = own_ids(xml);
  std::set<std::uint32_t> carriers = carrying_elements(*document.tree);
  // Without an entry here, a carrying element is treated as one that can't be edited, and its
  // object ends up in `removed_parts`.
  std::erase_if(elements, [&](const auto& element) { return carriers.contains(element.second); });
  std::set<std::string_view> edited;  // ids
  std::vector<TextEdit> edits;
  for (const DesignObject& object : removed) {
    // One element may give both a fill and a stroke object. If only the stroke goes, it is
    // switched off; if only the fill goes, that is noted in `removed_parts`; if both go, the
    // element is cut.
    bool has_fill = kept_parts.contains({object.id, ElementPart::Fill});
    bool has_stroke = kept_parts.contains({object.id, ElementPart::Stroke});
    auto found = elements.find(object.id);
    const XmlNode* element = found == elements.end() ? nullptr : &xml.node(found->second);
    bool goes = element && !has_fill && !has_stroke;
    bool loses_stroke =
        element && object.part == ElementPart::Stroke && !has_stroke && can_lose_its_stroke(*element);
    if (!goes && !loses_stroke) {
      // The text still draws this part, so the note is what keeps it out.
      document.removed_parts.insert(key_of(object));
    } else if (edited.insert(object.id).second) {
      // When fill and stroke go together, both ask for the same cut; `edited` lets just the first
      // through, so that edits don't overlap.
      edits.push_back(goes ? TextEdit{element->range.start, element->range.end, ""} : stroke_off(*element));
    }
  }
  document.objects = std::move(kept);
  mark_changed(document);
  // With nothing but notes in `removed_parts`, text and tree are unchanged and the element numbers
  // still hold.
  if (edits.empty()) return;
  document.source = apply_text_edits(document.source, std::move(edits));
  document.tree = parse_svg_tree(as_bytes(document.source));
  find_elements_again(document);
}

}  // namespace purnel
