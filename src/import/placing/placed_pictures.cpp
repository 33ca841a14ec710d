#include "import/placing/placed_pictures.h"

#include <unordered_map>
#include <utility>

#include "document/markup/elements.h"
#include "document/markup/text_edits.h"
#include "document/reading/image_slots.h"

namespace purnel {

namespace {

constexpr std::string_view photo_attribute = "data-purnel-photo";

/// The references of all `image` elements, by their ids.
std::unordered_map<std::string_view, std::string_view> image_references(const XmlDocument& xml) {
  std::unordered_map<std::string_view, std::string_view> references;
  for (const XmlNode& node : xml.nodes()) {
    const XmlAttribute* href = node.name == "image" ? XmlDocument::attribute(node, "href") : nullptr;
    if (href) references[id_of(node)] = href->value;
  }
  return references;
}

std::string image_definition(const std::string& id, std::size_t slot) {
  return "<defs><image id=\"" + id + "\" data-purnel-source-slot=\"" + std::to_string(slot) + "\"/></defs>";
}

}  // namespace

void bring_pictures(Document& document, const XmlDocument& added, std::string& group) {
  auto holds = [&](std::string_view text) { return group.find(text) != std::string::npos; };
  if (!holds(photo_attribute) && !holds("<image")) return;
  std::unordered_map<std::string_view, std::string_view> references = image_references(added);
  std::vector<PhotoPicture> pictures = *document.image_sources;
  std::unordered_map<std::string_view, std::string>
      image_ids;  // a picture comes once, however often it shows
  std::vector<TextEdit> edits;
  XmlDocument xml = XmlDocument::parse(group);
  set_pictures_aside(xml, pictures, edits);
  for (const XmlNode& node : xml.nodes()) {
    const XmlAttribute* photo = XmlDocument::attribute(node, photo_attribute);
    if (!photo) continue;
    auto found = references.find(photo->value);
    if (found == references.end()) {
      // Left there, the id might name another picture of the document.
      edits.push_back({photo->whole.start, photo->whole.end, ""});
      continue;
    }
    auto [image, is_new] = image_ids.try_emplace(found->first);
    std::string& id = image->second;
    if (is_new) {
      id = "qm-photo-" + std::to_string(++document.id_counter);
      edits.push_back({node.range.start, node.range.start, image_definition(id, pictures.size())});
      pictures.push_back(unique_name(found->second));
    }
    edits.push_back(value_replacement(*photo, id));
  }
  group = apply_text_edits(group, std::move(edits));
  document.image_sources = std::make_shared<const std::vector<PhotoPicture>>(std::move(pictures));
}

}  // namespace purnel
