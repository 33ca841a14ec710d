#include "document/object_labels.h"

#include <string_view>
#include <unordered_map>
#include <unordered_set>

#include "base/text/printable.h"
#include "base/text/unicode.h"
#include "document/attributes/id_words.h"
#include "document/attributes/lettering_ids.h"

namespace purnel {

namespace {

std::string words_of(const DesignObject& object) {
  std::vector<std::string> words = id_name_words(object.name);
  std::string lettering = id_lettering_text(object.id);
  if (words.empty())
    for (std::string_view word : split_white_space(lettering)) words.emplace_back(word);
  std::string text;
  for (const std::string& word : words) {
    if (!text.empty()) text += ' ';
    text += word;
  }
  return text.empty() ? "Shape " + std::to_string(object.uid + 1) : abridged(text);
}

}  // namespace

std::vector<std::string> object_labels(const std::vector<DesignObject>& objects) {
  std::unordered_set<std::string_view> filled;
  for (const DesignObject& object : objects) {
    if (object.part == ElementPart::Fill && !object.id.empty()) filled.insert(object.id);
  }
  std::unordered_map<std::string, std::size_t> counts;
  std::vector<std::string> labels;
  for (const DesignObject& object : objects) {
    std::string label = words_of(object);
    if (object.part == ElementPart::Stroke && filled.contains(object.id)) label += " (outline)";
    std::size_t count = ++counts[label];
    if (count > 1) label += " (" + std::to_string(count) + ")";
    labels.push_back(std::move(label));
  }
  return labels;
}

}  // namespace purnel
