#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>

#include "base/encodings/xml.h"

namespace purnel {

/// The element's `id`; null when it has none.
const XmlAttribute* id_attribute(const XmlNode& element);

/// Empty when it has none.
std::string_view id_of(const XmlNode& element);

/// The value of an attribute, whatever its prefix; empty when the element has none of this name.
std::string_view value_of(const XmlNode& element, std::string_view name);

/// `path`, `rect`, `text` and the like: what can become objects. Namespaces are never compared.
bool is_shape_element(const XmlNode& element);

/// The first element with each id.
std::unordered_map<std::string_view, std::uint32_t> id_index(const XmlDocument& xml);

/// The element that stands before this one in the same parent; null when it is the first.
const XmlNode* previous_element(const XmlDocument& xml, std::uint32_t element);

/// What a new child of the root needs, with the blank before it, for plain names to mean SVG inside it:
/// nothing, unless the document's own elements have a prefix.
std::string namespace_attribute(const XmlNode& root);

/// Elements that Purnel has written, with the prefix that the document's own have.
std::string with_root_prefix(std::string_view elements, const XmlNode& root);

}  // namespace purnel
