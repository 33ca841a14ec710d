#include "document/reading/image_slots.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <memory>

#include "base/numbers.h"
#include "document/markup/elements.h"
#include "document/markup/svg_values.h"
#include "document/reading/flatten.h"
#include "document/reading/page.h"
#include "svg/style/element_ids.h"

namespace purnel {

namespace {

std::optional<std::string> label_of(const XmlNode& image) {
  if (const XmlAttribute* name = XmlDocument::attribute(image, "data-name")) return std::string(name->value);
  for (const XmlAttribute& attribute : image.attributes) {
    if (attribute.name == "label" &&
        attribute.namespace_uri == "http://www.inkscape.org/namespaces/inkscape") {
      return std::string(attribute.value);
    }
  }
  if (id_of(image).starts_with("qm-")) return std::nullopt;
  return std::string(id_of(image));
}

float clamped_opacity(double opacity) {
  return static_cast<float>(std::clamp(opacity, 0.0, 1.0));
}

double root_length(const XmlNode& root, std::string_view name, double fallback) {
  const XmlAttribute* attribute = XmlDocument::attribute(root, name);
  return attribute ? svg_length_px(attribute->value, fallback).value_or(fallback) : fallback;
}

/// What 100 % stands for, across and down.
Point reference_size(const XmlNode& root) {
  std::vector<double> view = list_numbers(value_of(root, "viewBox"));
  if (view.size() == 4) return {view[2], view[3]};
  return {root_length(root, "width", 300), root_length(root, "height", 150)};
}

/// What an element and all around it do to a picture inside.
struct Surroundings {
  Transform frame;
  float opacity = 1;
  bool display_none = false;
  bool invisible = false;
  bool locked = false;
};

/// Of every element, by its place; `root_frame` leads from the root's user units to the design.
std::vector<Surroundings> surroundings(const XmlDocument& xml, const Transform& root_frame) {
  std::vector<Surroundings> all(xml.nodes().size());
  for (std::uint32_t i = 0; i < all.size(); ++i) {
    const XmlNode& element = xml.node(i);
    Surroundings& here = all[i];
    if (!element.is_element()) continue;
    if (element.parent == XmlNode::none) {
      here.frame = root_frame;
    } else {
      here = all[element.parent];
      here.frame = here.frame * parse_transform_attr(value_of(element, "transform"));
    }
    if (style_property(element, "display") == "none") here.display_none = true;
    if (std::optional<std::string_view> visibility = style_property(element, "visibility")) {
      here.invisible = *visibility == "hidden" || *visibility == "collapse";
    }
    if (std::optional<std::string_view> opacity = style_property(element, "opacity")) {
      here.opacity *= clamped_opacity(parse_finite(*opacity).value_or(1));
    }
    if (const XmlAttribute* locked = XmlDocument::attribute(element, "data-locked")) {
      here.locked = locked->value == "true";
    }
  }
  return all;
}

std::optional<ImageSlot> read_slot(const XmlDocument& xml, const XmlNode& image, const PhotoPicture& picture,
                                   Point reference, const Surroundings& around) {
  auto length = [&](std::string_view name, double whole) {
    return svg_length_px(value_of(image, name), whole).value_or(0);
  };
  Point corner{length("x", reference.x), length("y", reference.y)};
  ImageSlot slot;
  slot.width = length("width", reference.x);
  slot.height = length("height", reference.y);
  bool shown = is_finite(corner) && std::isfinite(slot.width) && std::isfinite(slot.height) &&
               slot.width > 0 && slot.height > 0;
  if (!shown) return std::nullopt;

  slot.id = id_of(image);
  slot.picture = picture;
  if (const XmlAttribute* ratio = XmlDocument::attribute(image, "preserveAspectRatio")) {
    slot.preserve_aspect_ratio = ratio->value;
  }
  slot.label = label_of(image);
  if (std::optional<double> opacity = parse_finite(value_of(image, "data-reference-opacity"))) {
    slot.reference_opacity = clamped_opacity(*opacity);
  }
  if (image.parent != XmlNode::none) slot.parent_offset = xml.node(image.parent).range.start;
  slot.opacity = around.opacity;
  slot.hidden = around.display_none || around.invisible;
  slot.locked = around.locked;
  const Transform& frame = around.frame;
  slot.corners = {frame(corner), frame(corner + Point{slot.width, 0}),
                  frame(corner + Point{slot.width, slot.height}), frame(corner + Point{0, slot.height})};
  return slot;
}

const PhotoPicture* slot_of(const XmlNode& image, std::span<const PhotoPicture> slots) {
  auto slot = parse_whole<std::uint64_t>(value_of(image, "data-purnel-source-slot"));
  return slot && *slot < slots.size() ? &slots[*slot] : nullptr;
}

}  // namespace

void set_pictures_aside(const XmlDocument& xml, std::vector<PhotoPicture>& pictures,
                        std::vector<TextEdit>& edits) {
  for (const XmlNode& element : xml.nodes()) {
    if ((element.name != "image" && element.name != "feImage") || element.from_entity) continue;
    bool found = false;
    for (const XmlAttribute& attribute : element.attributes) {
      if (attribute.name == "data-purnel-source-slot") {
        edits.push_back({attribute.whole.start, attribute.whole.end, ""});
      } else if (attribute.name == "href") {
        std::string slot;
        if (!found) {
          slot = "data-purnel-source-slot=\"" + std::to_string(pictures.size()) + "\"";
          pictures.push_back(unique_name(attribute.value));
          found = true;
        }
        edits.push_back({attribute.whole.start, attribute.whole.end, std::move(slot)});
      }
    }
  }
}

const PhotoPicture* picture_of(const XmlNode& element, std::span<const PhotoPicture> slots) {
  return element.name == "image" && !id_of(element).empty() ? slot_of(element, slots) : nullptr;
}

std::string_view picture_address(const XmlNode& image, std::span<const PhotoPicture> slots) {
  const PhotoPicture* picture = slot_of(image, slots);
  return picture ? std::string_view(*picture->href) : value_of(image, "href");
}

std::vector<ImageSlot> image_slots(const Document& document) {
  std::vector<ImageSlot> slots;
  if (document.image_sources->empty()) return slots;
  std::shared_ptr<const SvgTree> tree = parsed_tree(document);
  const XmlDocument& xml = tree->xml();
  Point reference = reference_size(xml.root());
  std::vector<Surroundings> around = surroundings(xml, design_frame(document, tree->root_frame()));
  std::vector<bool> aside = set_aside_nodes(xml);
  for (std::uint32_t i = 0; i < xml.nodes().size(); ++i) {
    const PhotoPicture* picture = picture_of(xml.node(i), *document.image_sources);
    if (!picture || aside[i]) continue;
    std::optional<ImageSlot> slot = read_slot(xml, xml.node(i), *picture, reference, around[i]);
    if (slot) slots.push_back(std::move(*slot));
  }
  return slots;
}

std::unordered_map<std::string, PhotoPicture> photo_pictures(const XmlDocument& xml,
                                                             std::span<const PhotoPicture> slots) {
  std::unordered_map<std::string_view, const PhotoPicture*> images;
  for (const XmlNode& node : xml.nodes()) {
    if (const PhotoPicture* picture = picture_of(node, slots)) images[id_of(node)] = picture;
  }
  std::unordered_map<std::string, PhotoPicture> photos;
  for (const XmlNode& node : xml.nodes()) {
    const XmlAttribute* photo = XmlDocument::attribute(node, "data-purnel-photo");
    if (!photo || id_of(node).empty()) continue;
    auto image = images.find(photo->value);
    if (image != images.end()) {
      photos[std::string(id_of(node))] = *image->second;
    } else {
      photos.erase(std::string(id_of(node)));
    }
  }
  return photos;
}

PhotoPicture unique_name(std::string_view href) {
  static std::atomic<std::uint64_t> counter{0};
  std::string number = std::to_string(counter.fetch_add(1));
  number.insert(0, number.size() < 16 ? 16 - number.size() : 0, '0');
  return {number, std::make_shared<const std::string>(href), image_data_url_payload(href).has_value()};
}

}  // namespace purnel
