#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/encodings/xml.h"
#include "document/document.h"
#include "document/markup/text_edits.h"

namespace purnel {

/// A picture that lies on the design: something to draw over, or the picture of an object sewn as a photo.
struct ImageSlot {
  std::string id;
  PhotoPicture picture;
  std::string preserve_aspect_ratio = "xMidYMid meet";
  std::optional<std::string> label;
  std::optional<float> reference_opacity;
  std::uint64_t parent_offset = 0;  // where the element around it begins in the text
  std::array<Point, 4> corners;     // clockwise from the top left one, in the design's frame
  double width = 0;                 // in the element's own units
  double height = 0;
  float opacity = 1;  // with that of everything around it
  bool hidden = false;
  bool locked = false;
};

/// The edits that leave a text without its pictures: its `image` elements name a place in `pictures` instead.
void set_pictures_aside(const XmlDocument& xml, std::vector<PhotoPicture>& pictures,
                        std::vector<TextEdit>& edits);

/// Every picture that is shown where it stands in the text, in document order.
std::vector<ImageSlot> image_slots(const Document& document);

/// The picture that an `image` element shows, of those that were set aside; null when it has none, or no id.
const PhotoPicture* picture_of(const XmlNode& element, std::span<const PhotoPicture> slots);

/// Where the picture of an `image` element is found, as its `href` says or said before it was set aside.
std::string_view picture_address(const XmlNode& image, std::span<const PhotoPicture> slots);

/// The pictures of the elements that are sewn as photos (`data-purnel-photo` names an `image`), by id.
std::unordered_map<std::string, PhotoPicture> photo_pictures(const XmlDocument& xml,
                                                             std::span<const PhotoPicture> slots);

/// Gives a picture a name of its own.
PhotoPicture unique_name(std::string_view href);

}  // namespace purnel
