#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

#include "base/encodings/xml.h"

namespace purnel {

/// A stretch of a text and what comes in its place.
///
/// Nothing ever writes a design's text anew from a tree: whatever an edit doesn't name stays as its
/// author left it, byte for byte.
struct TextEdit {
  std::size_t start = 0;
  std::size_t end = 0;
  std::string text;
};

inline std::string_view text_in(std::string_view text, TextRange range) {
  return text.substr(range.start, range.end - range.start);
}

/// Applies them all at once, by their place in the old text; edits of one place in the order given.
std::string apply_text_edits(std::string_view text, std::vector<TextEdit> edits);

/// A new attribute, just behind the element's name, and a new value for one that is there. These take the
/// value as it reads and escape what has to be.
TextEdit attribute_insertion(const XmlNode& element, std::string_view name, std::string_view value);
TextEdit value_replacement(const XmlAttribute& attribute, std::string_view value);

/// With the white space just before it.
TextEdit attribute_removal(const XmlAttribute& attribute, std::string_view text);

/// Something more at the end of an element, also of one that is closed by "/>".
TextEdit last_child_insertion(const XmlNode& element, const std::string& child);

}  // namespace purnel
