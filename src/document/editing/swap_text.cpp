/*
 * Replaces a single text of a design without reading the rest again. text_stands_alone tests the
 * document as it is, and swap_text then reads a small drawing made of the new text inside copies
 * of its ancestors' tags. The one object that comes out lends its outline, origin and stitches to
 * the old one, which keeps its place in the list and its other settings. Every refusal comes
 * before splice_text, the first step that writes to the document, so the caller can still fall
 * back on a whole read.
 */
#include "document/editing/swap_text.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "base/error.h"
#include "base/text/unicode.h"
#include "document/markup/elements.h"
#include "document/markup/parse.h"
#include "document/reading/looks/words/satin_text.h"
#include "document/reading/objects.h"
#include "document/reading/page.h"
#include "document/reading/reload.h"
#include "document/reading/text_objects.h"
#include "svg/text_replacement.h"

namespace purnel {

namespace {

bool acts_from_afar(std::string_view source) {
  // The marks are looked for in the raw source, so a match in an XML comment or within a longer
  // tag name counts too; that costs no more than a whole read. The forms with a colon catch
  // prefixed names such as svg:use.
  constexpr std::string_view marks[] = {"<style", ":style", "<defs", ":defs", "<use", ":use", "<!ENTITY"};
  return std::ranges::any_of(marks, [&](std::string_view mark) { return source.find(mark) != source.npos; });
}

bool has_clip_path(const XmlNode& element) {
  // CSS property names ignore case, so the style is lowered before the search.
  return XmlDocument::attribute(element, "clip-path") ||
         ascii_lower(value_of(element, "style")).find("clip-path") != std::string::npos;
}

// A clip path may name an element elsewhere, which the small drawing wouldn't hold.
bool is_plain(const XmlNode& element) {
  return !XmlDocument::attribute(element, "class") && !has_clip_path(element);
}

/// Else the next write-back may change the page, and the design's centre with it.
bool page_fits_hoop(const Document& document) {
  std::optional<HoopSize> page = svg_root_size(document.tree->xml().root());
  const HoopSize& hoop = document.settings.hoop;
  return !page ||
         (std::abs(page->width - hoop.width) <= 1e-6 && std::abs(page->height - hoop.height) <= 1e-6);
}

/// Letters of a single-line font change their object's settings, too.
bool has_single_lines(const DesignObject& object) {
  return object.part == ElementPart::Fill && !object.outline.is_area();
}

/// A drawing of nothing but `content`, which stands in copies of the elements around `element`.
std::string drawing_around(const Document& document, std::uint32_t element, std::string content) {
  const XmlDocument& xml = document.tree->xml();
  // Goes from the innermost parent outwards, so each start tag lands in front of what is there and
  // each end tag behind it: a text in a group becomes the group, then the root around that group.
  // The tags are copied from the source with all their attributes.
  for (std::uint32_t i = xml.node(element).parent; i != XmlNode::none; i = xml.node(i).parent) {
    content.insert(0, text_in(document.source, xml.node(i).start_tag));
    content.append(text_in(document.source, xml.node(i).end_tag));
  }
  return content;
}

/// The document's text and tree take the new element, whose look the small drawing has worked out.
void splice_text(Document& document, const TextEdit& edit, std::uint32_t old_element, const SvgNode& text) {
  std::string source = apply_text_edits(document.source, {edit});
  auto xml = std::make_shared<const XmlDocument>(XmlDocument::parse(source));
  TextReplacement replacement(document.tree->xml(), *xml, old_element, id_index(*xml).at(text.id));
  document.tree = std::make_shared<const SvgTree>(document.tree->with_text(xml, replacement, text));
  document.source = std::move(source);
  // Objects point at their elements by number, and the new text may hold more or fewer nodes than
  // the old one. Both lists have to be renumbered, or objects after the text would point at the
  // wrong element.
  for (std::vector<DesignObject>* objects : {&document.objects, &document.unseen}) {
    for (DesignObject& object : *objects)
      object.source.element = replacement.renumbered(object.source.element);
  }
}

}  // namespace

bool text_stands_alone(const Document& document, std::size_t index) {
  const DesignObject& object = document.objects.at(index);
  if (acts_from_afar(document.source) || !page_fits_hoop(document) || has_single_lines(object)) return false;
  // `none` must be ruled out before the walk below uses it as an index. An id that occurs twice,
  // as with the fill and the stroke of one element, is refused because swap_text brings only one
  // object up to date.
  if (object.source.element == XmlNode::none ||
      document.removed_parts.contains({object.id, ElementPart::Fill, 0}) ||
      std::ranges::count(document.objects, object.id, &DesignObject::id) != 1) {
    return false;
  }
  const XmlDocument& xml = document.tree->xml();
  // Climbs up to the root, which is number 0 and is tested after the loop because its name isn't
  // "g". The text itself may have any name; what lies between has to be a plain group.
  for (std::uint32_t i = object.source.element; i != 0; i = xml.node(i).parent) {
    if (!is_plain(xml.node(i)) || (i != object.source.element && xml.node(i).name != "g")) return false;
  }
  return is_plain(xml.root());
}

SwapOutcome swap_text(Document& document, std::size_t index, const TextEdit& edit) {
  DesignObject& object = document.objects.at(index);
  auto is_replaced = [&](const SvgNode& node) {
    std::size_t start = document.tree->xml().node(node.element).range.start;
    return start >= edit.start && start < edit.end;
  };
  // The edit may span more than the text, but just one drawn node may begin in it. With two, the
  // swap would wipe out something that no object here accounts for.
  if (std::ranges::count_if(document.tree->nodes(), is_replaced) != 1) return SwapOutcome::NeedsWholeDesign;

  std::shared_ptr<const SvgTree> small;
  ReadObjects read;
  try {
    small = parse_svg_tree(as_bytes(drawing_around(document, object.source.element, edit.text)));
    read = objects_from_tree(*small);
    note_missing_fonts(*small, read.objects, read.notes);
    sew_text_in_satin(*small, read);
  } catch (const Error&) {
    return SwapOutcome::NeedsWholeDesign;
  }
  if (read.objects.empty()) return SwapOutcome::NothingDrawn;
  DesignObject& fresh = read.objects.front();
  // A second object, another id or single-line letters would need changes beyond the outline and
  // stitches that are copied below.
  if (read.objects.size() > 1 || fresh.id != object.id || has_single_lines(fresh))
    return SwapOutcome::NeedsWholeDesign;

  splice_text(document, edit, object.source.element, *small->find(object.id));
  // The small drawing is read in the page's frame, while the document's objects lie around its
  // centre. `fresh` refers into the same list, so this shift has to come before its outline,
  // origin and stitches are taken.
  translate_objects(read.objects, -document.center);
  object.outline = std::move(fresh.outline);
  object.origin = fresh.origin;
  object.edited = std::move(fresh.edited);
  // A kind that `named_kind` reports is kept; otherwise the new letters decide.
  if (!named_kind(object)) object.params.kind = fresh.params.kind;
  object.unasked_kind = fresh.unasked_kind;
  object.has_tiny_letters = fresh.has_tiny_letters;
  for (std::string& note : read.notes) {
    // Notes already in the document aren't added again, so repeated swaps don't pile them up.
    if (std::ranges::find(document.notes, note) == document.notes.end())
      document.notes.push_back(std::move(note));
  }
  mark_changed(document);
  return SwapOutcome::Done;
}

}  // namespace purnel
