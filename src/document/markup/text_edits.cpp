/*
 * Describes changes as stretches of an old text and applies them in one pass. The builders only
 * work out places from the ranges of parsed nodes and attributes. Edits from one parse can
 * therefore be gathered freely, but they fit only the text that was parsed.
 */
#include "document/markup/text_edits.h"

#include <algorithm>
#include <tuple>

namespace purnel {

namespace {

/// Where a new attribute goes: just behind the element's name.
std::size_t attribute_place(const XmlNode& element) {
  // For "<svg:g" at 10 this is 10 + 1 + 4 + 1 = 16, just behind the "g"; the 4 includes the colon.
  std::size_t prefix = element.prefix.empty() ? 0 : element.prefix.size() + 1;
  return element.start_tag.start + 1 + prefix + element.name.size();
}

}  // namespace

std::string apply_text_edits(std::string_view text, std::vector<TextEdit> edits) {
  // The stable sort keeps the given order for equal ranges. An insertion comes before a
  // replacement that starts at the same place.
  std::stable_sort(edits.begin(), edits.end(), [](const TextEdit& a, const TextEdit& b) {
    return std::tie(a.start, a.end) < std::tie(b.start, b.end);
  });
  std::size_t size = text.size();
  for (const TextEdit& edit : edits) size += edit.text.size();

  std::string result;
  result.reserve(size);
  std::size_t copied = 0;
  for (const TextEdit& edit : edits) {
    if (edit.start > copied) result += text.substr(copied, edit.start - copied);
    result += edit.text;
    // Never goes back, so overlapping edits don't bring replaced text back: in "abcdef", "X" for 1
    // to 4 and "Y" for 2 to 3 give "aXYef".
    copied = std::max(copied, edit.end);
  }
  result += text.substr(copied);
  return result;
}

TextEdit attribute_insertion(const XmlNode& element, std::string_view name, std::string_view value) {
  std::size_t place = attribute_place(element);
  std::string text = " ";
  text += name;
  text += "=\"";
  text += xml_escape(value);
  text += '"';
  return {place, place, std::move(text)};
}

TextEdit value_replacement(const XmlAttribute& attribute, std::string_view value) {
  return {attribute.value_range.start, attribute.value_range.end, xml_escape(value, attribute.quote)};
}

TextEdit attribute_removal(const XmlAttribute& attribute, std::string_view text) {
  std::size_t start = attribute.whole.start;
  if (std::string_view(" \t\n\r").find(text[start - 1]) != std::string_view::npos) --start;
  return {start, attribute.whole.end, ""};
}

TextEdit last_child_insertion(const XmlNode& element, const std::string& child) {
  // An empty end tag range means that the element closes itself. Its last two characters, "/>",
  // are then replaced: "<g/>" with the child "<a/>" becomes "<g><a/></g>".
  if (element.end_tag.start < element.end_tag.end)
    return {element.end_tag.start, element.end_tag.start, child};
  std::string name =
      (element.prefix.empty() ? "" : std::string(element.prefix) + ":") + std::string(element.name);
  return {element.range.end - 2, element.range.end, ">" + child + "</" + name + ">"};
}

}  // namespace purnel
