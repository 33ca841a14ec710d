/*
 * Gathers what elements carry in their data attributes into tables keyed by id, in one pass over
 * the XML. Elements without an id are skipped, since nothing could be filed under them.
 * Hand-placed stitches have the part in their key as well, 0 or 1, and are taken over from an
 * earlier reading when their text is the same.
 */
#include "document/element_data.h"

#include "base/unicode.h"
#include "document/edited_path.h"
#include "document/elements.h"
#include "document/lettering/lettering_ids.h"

namespace purnel {

namespace {

void read_stitches(const XmlNode& element, const char* attribute_name, std::uint8_t part,
                   const EditedPaths& known, EditedPaths& edited) {
  const XmlAttribute* attribute = XmlDocument::attribute(element, attribute_name);
  if (!attribute) return;
  std::pair key(std::string(id_of(element)), part);
  auto old = known.find(key);
  // Comparing the text saves parsing long stitch data again, and the old path is shared, not
  // copied. Entries of `known` must not be null; the ones made here never are, as a value that
  // yields no path gets no entry.
  bool unchanged = old != known.end() && old->second->text == attribute->value;
  std::shared_ptr<const EditedPath> path = unchanged ? old->second : parse_edited_path(attribute->value);
  if (path) edited[std::move(key)] = std::move(path);
}

}  // namespace

ElementData read_element_data(const XmlDocument& xml, const EditedPaths& known) {
  ElementData data;
  for (const XmlNode& element : xml.nodes()) {
    if (id_of(element).empty()) continue;
    std::string id(id_of(element));
    // The attribute counts on an element of any name, the marked id only on a `text`.
    if (XmlDocument::attribute(element, "data-qm-lettering") ||
        (element.name == "text" && id_marks_lettering(id))) {
      data.lettering_ids.insert(id);
    }
    if (const XmlAttribute* prompt = XmlDocument::attribute(element, "data-purnel-prompt")) {
      data.prompts[id] = prompt->value;
    }
    if (const XmlAttribute* thread = XmlDocument::attribute(element, "data-purnel-thread")) {
      // A value that can't be parsed leaves the element without a thread entry.
      if (std::optional<ThreadAttr> read = parse_thread_attr(thread->value)) data.threads[id] = *read;
    }
    // Only groups get a name here, and a name of nothing but blanks counts as none.
    if (const XmlAttribute* name = XmlDocument::attribute(element, "data-purnel-name");
        name && element.name == "g" && !trim(name->value).empty()) {
      data.group_names[id] = trim(name->value);
    }
    read_stitches(element, "data-purnel-stitches", 0, known, data.edited);
    read_stitches(element, "data-purnel-stroke-stitches", 1, known, data.edited);
  }
  return data;
}

}  // namespace purnel
