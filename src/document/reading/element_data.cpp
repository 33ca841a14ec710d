#include "document/reading/element_data.h"

#include "base/text/unicode.h"
#include "document/attributes/edited_path.h"
#include "document/attributes/lettering_ids.h"
#include "document/markup/elements.h"

namespace purnel {

namespace {

std::shared_ptr<const EditedPath> read_stitches(const XmlNode& element, std::string_view attribute_name,
                                                ElementPart part, const KnownStitches& known) {
  const XmlAttribute* attribute = XmlDocument::attribute(element, attribute_name);
  if (!attribute) return nullptr;
  auto old = known.find({std::string(id_of(element)), part});
  bool unchanged = old != known.end() && old->second->text == attribute->value;
  return unchanged ? old->second : parse_edited_path(attribute->value);
}

}  // namespace

ElementData read_element_data(const XmlDocument& xml, const KnownStitches& known) {
  ElementData data;
  for (std::uint32_t i = 0; i < xml.nodes().size(); ++i) {
    const XmlNode& element = xml.node(i);
    if (id_of(element).empty()) continue;
    std::string id(id_of(element));
    if (XmlDocument::attribute(element, "data-qm-lettering") ||
        (element.name == "text" && id_marks_lettering(id))) {
      data.lettering_ids.insert(id);
    }
    if (const XmlAttribute* prompt = XmlDocument::attribute(element, "data-purnel-prompt")) {
      data.prompts[id] = prompt->value;
    }
    if (const XmlAttribute* thread = XmlDocument::attribute(element, "data-purnel-thread")) {
      if (std::optional<ThreadAttr> read = parse_thread_attr(thread->value)) data.threads[id] = *read;
    }
    if (const XmlAttribute* name = XmlDocument::attribute(element, "data-purnel-name");
        name && element.name == "g" && !trim(name->value).empty()) {
      data.group_names[id] = trim(name->value);
    }
    for (auto [attribute, part] : {std::pair("data-purnel-stitches", ElementPart::Fill),
                                   std::pair("data-purnel-stroke-stitches", ElementPart::Stroke)}) {
      if (auto path = read_stitches(element, attribute, part, known)) data.edited[{i, part}] = path;
    }
  }
  return data;
}

}  // namespace purnel
