/*
 * Writes the state of the objects and settings back into the SVG text as a set of edits.
 * `serialize_document` collects them for ids, stitches, references, style selectors, settings and
 * page, each by its place in the present text, and applies them together, leaving the document as
 * it is. Ids come first, because references and selectors follow the renames that result.
 * `sync_source` goes on to put the new text into the document and reads the objects from it,
 * carrying over their uids and order, the removed parts and the design generation.
 */
#include "document/writing/write_back.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <unordered_map>
#include <utility>

#include "base/numbers.h"
#include "document/attributes/lettering_ids.h"
#include "document/lettering/id_tokens.h"
#include "document/lettering/read_lettering.h"
#include "document/markup/elements.h"
#include "document/markup/parse.h"
#include "document/markup/text_edits.h"
#include "document/markup/unique_ids.h"
#include "document/reading/flatten.h"
#include "document/reading/page.h"
#include "document/reading/reload.h"
#include "document/writing/written_order.h"
#include "document/writing/written_settings.h"
#include "svg/style/element_ids.h"

namespace purnel {

namespace {

/// Whether the settings of each element's objects can go into its id: for that it must be a shape that
/// doesn't share its id, and stand in the text itself, not in an entity.
std::vector<bool> writable_elements(const XmlDocument& xml) {
  // Elements without an id are all counted under the empty one, which is ruled out below. Those
  // from entities count too: an id that one of them shares isn't the element's own.
  std::unordered_map<std::string_view, std::size_t> counts;
  for (const XmlNode& node : xml.nodes()) ++counts[id_of(node)];
  std::vector<bool> writable;
  for (const XmlNode& node : xml.nodes()) {
    bool has_own_id = !id_of(node).empty() && counts[id_of(node)] == 1;
    writable.push_back(has_own_id && is_shape_element(node) && !node.from_entity);
  }
  return writable;
}

// The index is a place in the tree that `writable` was made from, so the objects must have been
// read from that same tree; `at` throws for a place beyond it.
bool is_writable(const DesignObject& object, const std::vector<bool>& writable) {
  return object.source.element != XmlNode::none && writable.at(object.source.element);
}

/// What the element's id is to say about its text: written anew for lettering, else what it says now.
std::vector<std::string> text_tokens(const Document& document, std::uint32_t index,
                                     const WrittenElement& element) {
  // Needs `element.id` and the sorted fills, as the lettering is read with the first copy's
  // settings. Where no lettering can be read, the id's present tokens stay.
  if (!element.fills.empty() && document.lettering_ids.contains(std::string(element.id))) {
    if (auto lettering = read_lettering(document.tree->xml(), index, *element.fills.front().object))
      return lettering_attr_text(*lettering);
  }
  return id_text_tokens(element.id);
}

/// By the places of the elements in the text's tree.
std::map<std::uint32_t, WrittenElement> written_elements(const Document& document) {
  // The result points to objects in `document`, so their lists mustn't change while it is in use.
  const XmlDocument& xml = document.tree->xml();
  std::vector<bool> writable = writable_elements(xml);
  // A single further copy, or one object whose element can't be written, makes this false.
  bool all_have_ids = std::all_of(
      document.objects.begin(), document.objects.end(),
      [&](const DesignObject& object) { return object.copy == 0 && is_writable(object, writable); });
  std::vector<std::optional<std::uint32_t>> orders = written_orders(document.objects, all_have_ids);
  std::map<std::uint32_t, WrittenElement> elements;
  auto write = [&](const DesignObject& object, std::optional<std::uint32_t> order) {
    if (!is_writable(object, writable)) return;
    WrittenElement& element = elements[object.source.element];
    (object.part == ElementPart::Fill ? element.fills : element.strokes)
        .push_back({&object, params_to_write(object, order)});
  };
  for (std::size_t i = 0; i < orders.size(); ++i) write(document.objects[i], orders[i]);
  // Unseen objects have no place in the list that orders are worked out from, so they keep the
  // order they have.
  for (const DesignObject& object : document.unseen) write(object, object.params.order);
  if (!document.removed_parts.empty()) {
    std::unordered_map<std::string_view, std::uint32_t> index = id_index(xml);
    for (const ObjectKey& key : document.removed_parts) {
      auto found = index.find(key.id);
      // A key can name an element that is gone, or one whose id can't be written; then there is
      // nowhere to note the removal.
      if (found == index.end() || !writable[found->second]) continue;
      // May add an element that has no objects left, so that its id still gets to say that the
      // part was removed.
      WrittenElement& element = elements[found->second];
      (key.part == ElementPart::Fill ? element.fill_removed : element.stroke_removed) = true;
    }
  }
  auto first_copy = [](const WrittenObject& a, const WrittenObject& b) {
    return a.object->copy < b.object->copy;
  };
  for (auto& [index, element] : elements) {
    // `write_stitches` and `text_tokens` look at the front only, and take it for the first copy.
    std::sort(element.fills.begin(), element.fills.end(), first_copy);
    std::sort(element.strokes.begin(), element.strokes.end(), first_copy);
    element.id = id_of(xml.node(index));
    element.text_tokens = text_tokens(document, index, element);
  }
  return elements;
}

void write_stitches(const XmlNode& element, std::string_view name, const std::vector<WrittenObject>& objects,
                    std::string_view source, std::vector<TextEdit>& edits) {
  // The text has the stitches of the element's first copy, and the others have them turned. So it stays as it
  // is where the first copy is out of the design.
  if (!objects.empty() && objects.front().object->copy > 0) return;
  // No objects for this part count as no edited stitches, so an attribute left from before is
  // removed.
  const EditedPath* edited = objects.empty() ? nullptr : objects.front().object->edited.get();
  const XmlAttribute* attribute = XmlDocument::attribute(element, name);
  if (!attribute) {
    if (edited) edits.push_back(attribute_insertion(element, name, edited->text));
  } else if (!edited) {
    edits.push_back(attribute_removal(*attribute, source));
  } else if (attribute->value != edited->text) {
    edits.push_back(value_replacement(*attribute, edited->text));
  }
}

RenamedIds write_elements(const Document& document, std::vector<TextEdit>& edits) {
  const XmlDocument& xml = document.tree->xml();
  std::map<std::uint32_t, WrittenElement> elements = written_elements(document);
  TakenIds taken;
  // Reserves the ids that stay as they are before any new one is chosen. Elements about to be
  // written aren't reserved, since they may give their ids up.
  for (std::uint32_t i = 0; i < xml.nodes().size(); ++i) {
    if (!elements.contains(i)) taken.add(std::string(id_of(xml.node(i))));
  }
  RenamedIds renamed;
  for (const auto& [index, element] : elements) {
    const XmlNode& node = xml.node(index);
    write_stitches(node, "data-purnel-stitches", element.fills, document.source, edits);
    write_stitches(node, "data-purnel-stroke-stitches", element.strokes, document.source, edits);
    std::string id = written_id(element);
    // Goes in document order, so of two elements that would get the same id the earlier one has it
    // and the later one gets a numbered form. This can also rename an element whose own settings
    // are unchanged.
    if (!taken.add(id)) id = taken.add_numbered(id);
    if (id == element.id) continue;
    edits.push_back(value_replacement(*id_attribute(node), id));
    renamed.emplace(element.id, std::move(id));
  }
  return renamed;
}

/// Makes references follow elements to their new ids, also one that writes an id in another way: "#%C3%A9"
/// for "é".
void write_references(const XmlDocument& xml, const RenamedIds& renamed, std::vector<TextEdit>& edits) {
  if (renamed.empty()) return;
  ElementIds ids(xml);
  for (const XmlNode& node : xml.nodes()) {
    if (node.from_entity) continue;
    for (const XmlAttribute& attribute : node.attributes) {
      // The name is held apart from its prefix, so `xlink:href` is found as well. Looking up the
      // element, rather than comparing the text, is what catches the other ways to write an id.
      std::uint32_t target = attribute.name == "href" ? ids.find(attribute.value) : XmlNode::none;
      if (target == XmlNode::none) continue;
      auto found = renamed.find(std::string(id_of(xml.node(target))));
      if (found != renamed.end()) edits.push_back(value_replacement(attribute, "#" + found->second));
    }
  }
}

void write_settings(const XmlNode& root, const DocumentSettings& settings, std::vector<TextEdit>& edits) {
  std::string text = document_settings_text(settings);
  if (const XmlAttribute* attribute = XmlDocument::attribute(root, "data-purnel")) {
    edits.push_back(value_replacement(*attribute, text));
  } else if (const XmlAttribute* older = XmlDocument::attribute(root, "data-quillomark")) {
    // The end of the attribute's name in the text, with the prefix and its colon if there is one:
    // 15 characters on without a prefix, 17 with a prefix of one letter. Name and value are two
    // separate edits, so the quotes and what lies between stay.
    std::size_t name_end =
        older->whole.start + (older->prefix.empty() ? 0 : older->prefix.size() + 1) + older->name.size();
    edits.push_back({older->whole.start, name_end, "data-purnel"});
    edits.push_back(value_replacement(*older, text));
  } else {
    edits.push_back(attribute_insertion(root, "data-purnel", text));
  }
}

/// The page of a design is its hoop, unless the file never said which hoop it is for.
void write_page(const XmlNode& root, const Document& document, std::vector<TextEdit>& edits) {
  std::optional<HoopSize> page = svg_root_size(root);
  const HoopSize& hoop = document.settings.hoop;
  if (!page || !document.hoop_saved) return;
  // In mm. Without the tolerance, a size that differs only by rounding would be written again.
  if (std::abs(page->width - hoop.width) <= 1e-6 && std::abs(page->height - hoop.height) <= 1e-6) return;
  std::string width = short_number_text(hoop.width);
  std::string height = short_number_text(hoop.height);
  // Puts the origin in the middle of the hoop, at one unit to the mm: 100 by 80 mm gives "-50 -40
  // 100 80".
  std::string view = short_number_text(-hoop.width / 2) + " " + short_number_text(-hoop.height / 2) + " " +
                     width + " " + height;
  // Needs all three attributes to be there whenever `svg_root_size` gives a size.
  edits.push_back(value_replacement(*XmlDocument::attribute(root, "width"), width + "mm"));
  edits.push_back(value_replacement(*XmlDocument::attribute(root, "height"), height + "mm"));
  edits.push_back(value_replacement(*XmlDocument::attribute(root, "viewBox"), view));
}

/// How far the root's origin moves on the page when the page takes another size, in 0.1 mm. In a hoop 130.5
/// mm wide that is half a unit more than a whole one: rounded, it would move every stitch.
Point origin_shift(const SvgTree& before, const SvgTree& after) {
  auto without_noise = [](double from, double to) {
    // Rounds to a thousandth of a unit: 152.4999999 becomes 152.5, and a true half stays a half.
    return std::round((to - from) * units_per_pixel * 1000) / 1000;
  };
  Transform from = before.root_frame();
  Transform to = after.root_frame();
  return {without_noise(from.e, to.e), without_noise(from.f, to.f)};
}

}  // namespace

WrittenDocument serialize_document(const Document& document) {
  const XmlDocument& xml = document.tree->xml();
  std::vector<TextEdit> edits;
  WrittenDocument written;
  written.renamed = write_elements(document, edits);
  write_references(xml, written.renamed, edits);
  std::vector<TextEdit> styles = renamed_style_selectors(xml, document.source, written.renamed);
  std::move(styles.begin(), styles.end(), std::back_inserter(edits));
  write_settings(xml.root(), document.settings, edits);
  write_page(xml.root(), document, edits);
  // Every place above refers to `document.source` as it stands, so nothing may be applied before
  // the last edit is collected.
  written.source = apply_text_edits(document.source, std::move(edits));
  return written;
}

void sync_source(Document& document) {
  WrittenDocument written = serialize_document(document);
  // With the same text there is nothing to read again, and uids, places and generations stay
  // untouched.
  if (written.source == document.source) return;
  // Parsed before anything in the document changes, so that an error here leaves it whole.
  std::shared_ptr<const SvgTree> tree = parse_svg_tree(as_bytes(written.source));
  // Has to come while `document.tree` is still the one from before; the difference between the two
  // is the shift.
  document.center += origin_shift(*document.tree, *tree);

  std::set<ObjectKey> removed_parts;
  for (ObjectKey key : document.removed_parts) {
    // The keys hold ids, which may just have changed; a key with the former id would no longer
    // find its element. The set is built anew because its keys can't be changed in place.
    if (auto found = written.renamed.find(key.id); found != written.renamed.end()) key.id = found->second;
    removed_parts.insert(std::move(key));
  }
  document.removed_parts = std::move(removed_parts);

  // Taken from the objects as they are now, but under their new ids, so that they match what is
  // read below.
  KeptUids uids = uid_map(document.objects, written.renamed);
  ObjectPlaces places = object_places(document.objects);
  std::uint64_t design_generation = document.design_generation;
  document.source = std::move(written.source);
  document.tree = std::move(tree);
  reload_objects(document, uids);
  // Only the text has changed, not what is sewn, so the design keeps its generation whatever the
  // reading set.
  document.design_generation = design_generation;
  // Works by uid, so it has to follow the reload that gives the uids back.
  restore_order(document.objects, places);
}

}  // namespace purnel
