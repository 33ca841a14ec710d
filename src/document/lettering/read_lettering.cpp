/*
 * Gets letterings back from a design. An object's `text` element is read through its
 * `data-qm-lettering` attribute, with the letters taken from the element and a guide from the
 * `path` before it; without that attribute the object's id has to supply both options and letters.
 * Blanks are then collapsed unless `xml:space` preserves them. A separate pass lists edits that
 * put letters back into marked `text` elements that have become empty.
 */
#include "document/lettering/read_lettering.h"

#include <algorithm>

#include "base/text/ascii.h"
#include "base/text/unicode.h"
#include "document/attributes/lettering_ids.h"
#include "document/lettering/guide.h"
#include "document/lettering/id_tokens.h"
#include "document/lettering/option_text.h"
#include "document/markup/elements.h"
#include "document/reading/objects.h"

namespace purnel {

namespace {

// The nearest `xml:space` decides, even if an element further out says otherwise; with none at
// all, blanks aren't preserved.
bool preserves_blanks(const XmlDocument& xml, std::uint32_t element) {
  for (; element != XmlNode::none; element = xml.node(element).parent) {
    for (const XmlAttribute& attribute : xml.node(element).attributes) {
      if (attribute.prefix == "xml" && attribute.name == "space") return attribute.value == "preserve";
    }
  }
  return false;
}

/// All character data in an element, at any depth.
std::string text_inside(const XmlDocument& xml, std::uint32_t element) {
  // Follows the last children down to the last node inside the element. Nodes are numbered in
  // document order, so everything from the element to that node lies within it, and a plain loop
  // collects the text without recursion.
  std::uint32_t last = element;
  while (xml.node(last).last_child != XmlNode::none) last = xml.node(last).last_child;
  std::string text;
  for (std::uint32_t i = element; i <= last; ++i) text += xml.node(i).text;
  return text;
}

/// The `tspan` in a `tspan` that places the first letter, or the element itself.
const XmlNode& first_innermost(const XmlDocument& xml, std::uint32_t element) {
  // Goes down whenever it meets an element and sideways past other nodes, so text before a `tspan`
  // doesn't stop it.
  for (std::uint32_t i = xml.node(element).first_child; i != XmlNode::none;) {
    if (xml.node(i).is_element()) element = i;
    i = element == i ? xml.node(i).first_child : xml.node(i).next_sibling;
  }
  return xml.node(element);
}

// Each direct `tspan` is a line, with the text of nested ones joined to it. Without one, as with a
// `textPath`, the whole element is a single line, so the list is never empty.
std::vector<std::string> element_lines(const XmlDocument& xml, std::uint32_t element) {
  std::vector<std::string> lines;
  for (std::uint32_t i = xml.node(element).first_child; i != XmlNode::none; i = xml.node(i).next_sibling) {
    if (xml.node(i).name == "tspan") lines.push_back(text_inside(xml, i));
  }
  if (lines.empty()) lines.push_back(text_inside(xml, element));
  return lines;
}

std::string joined_lines(std::vector<std::string> lines, bool preserve) {
  // Collapsed together and before they are joined, since a blank at the end of one line depends on
  // how the next begins.
  if (!preserve) collapse_text_spaces(lines);
  std::string text;
  for (const std::string& line : lines) text.append(line).append("\n");
  // Takes off the break after the last line; there must be at least one line.
  text.pop_back();
  return text;
}

/// The element holds the guide as it is followed; `d` may be only the stretch of it that is used.
std::optional<BezierPath> guide_before(const XmlDocument& xml, std::uint32_t element, bool flip) {
  const XmlNode* path = previous_element(xml, element);
  if (!path || path->name != "path") return std::nullopt;
  // `guide_track` writes this when `d` holds only a section, so it has to be tried first.
  const XmlAttribute* data = XmlDocument::attribute(*path, "data-qm-path");
  if (!data) data = XmlDocument::attribute(*path, "d");
  if (!data) return std::nullopt;
  BezierPath guide = transform_bezier_path(parse_svg_path_data(data->value), guide_from_mm);
  // Turns a flipped guide back to the direction in which it was drawn, which is what
  // `Lettering::path` holds.
  return flip ? reverse_subpaths(std::move(guide)) : guide;
}

// Tabs and line breaks count as blanks too: "a\t\n b" becomes "a b".
std::string with_single_blanks(std::string_view text) {
  std::string result;
  for (char c : text) {
    bool blank = is_xml_blank(c);
    if (!blank || !result.ends_with(' ')) result += blank ? ' ' : c;
  }
  return result;
}

}  // namespace

bool is_lettering(const Document& document, std::size_t index) {
  return index < document.objects.size() && document.lettering_ids.contains(document.objects[index].id);
}

std::optional<Lettering> object_lettering(const Document& document, std::size_t index) {
  if (!is_lettering(document, index)) return std::nullopt;
  const DesignObject& object = document.objects[index];
  // An object without an element in the tree has nothing to read.
  if (object.source.element == XmlNode::none) return std::nullopt;
  return read_lettering(document.tree->xml(), object.source.element, object);
}

std::optional<Lettering> read_lettering(const XmlDocument& xml, std::uint32_t element,
                                        const DesignObject& object) {
  if (xml.node(element).name != "text") return std::nullopt;
  std::optional<StitchKind> kind = named_kind(object);
  bool preserve = preserves_blanks(xml, element);
  if (const XmlAttribute* options = XmlDocument::attribute(xml.node(element), "data-qm-lettering")) {
    Lettering lettering = parse_lettering_attr(
        options->value, joined_lines(element_lines(xml, element), preserve), object.thread_rgb, kind);
    // Comes after the options are parsed, because `flip` is one of them. If no path is found, the
    // lettering is left without a guide.
    if (options_name_a_guide(options->value)) lettering.path = guide_before(xml, element, lettering.flip);
    return lettering;
  }
  std::optional<Lettering> lettering = lettering_from_id(object.id, object.thread_rgb, kind);
  if (lettering) {
    std::vector<std::string_view> lines = split(lettering->text, '\n');
    // The lines are copied into strings before the text they point into is replaced.
    lettering->text = joined_lines({lines.begin(), lines.end()}, preserve);
  }
  return lettering;
}

// Covers `text` elements whose id marks a lettering but which have neither the options attribute
// nor visible letters. Nothing is changed here; the caller gets the edits.
std::vector<TextEdit> empty_lettering_edits(const XmlDocument& xml) {
  std::vector<TextEdit> edits;
  for (std::uint32_t i = 0; i < xml.nodes().size(); ++i) {
    const XmlNode& text = xml.node(i);
    if (text.name != "text" || !id_marks_lettering(id_of(text)) ||
        XmlDocument::attribute(text, "data-qm-lettering") || !trim(text_inside(xml, i)).empty())
      continue;
    const XmlNode& innermost = first_innermost(xml, i);
    if (innermost.from_entity) continue;
    std::string letters = id_lettering_text(id_of(text));
    // Only the first line of the trimmed letters is put in, escaped because it becomes part of the
    // XML.
    edits.push_back(last_child_insertion(innermost, xml_escape(split(trim(letters), '\n').front())));
  }
  return edits;
}

// Treats the chunks as one running text, so at most one blank remains where two meet: " a " and "
// b " become "a" and " b". Empty chunks are skipped in the comparison but stay in the list, which
// keeps the number of lines.
void collapse_text_spaces(std::vector<std::string>& chunks) {
  std::vector<std::string*> filled;
  for (std::string& chunk : chunks) {
    chunk = with_single_blanks(chunk);
    if (!chunk.empty()) filled.push_back(&chunk);
  }
  for (std::size_t i = 0; i < filled.size(); ++i) {
    bool blank_follows = i + 1 == filled.size() || filled[i + 1]->starts_with(' ');
    // The blank is dropped from the earlier chunk, and also at the very end of the text.
    if (blank_follows && filled[i]->ends_with(' ')) filled[i]->pop_back();
  }
  if (!filled.empty() && filled.front()->starts_with(' ')) filled.front()->erase(0, 1);
}

}  // namespace purnel
