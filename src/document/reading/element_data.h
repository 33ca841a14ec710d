#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "base/encodings/xml.h"
#include "document/attributes/thread_attribute.h"
#include "document/design_object.h"

namespace purnel {

/// Hand-placed stitches by the id of their element and the part.
using KnownStitches = std::map<std::pair<std::string, ElementPart>, std::shared_ptr<const EditedPath>>;

/// The same by the element itself, as ids may be shared.
using ElementStitches = std::map<std::pair<std::uint32_t, ElementPart>, std::shared_ptr<const EditedPath>>;

/// What the elements of a design say in attributes of ours, by their ids. Of several elements with one id
/// the last one counts.
struct ElementData {
  std::unordered_set<std::string> lettering_ids;
  std::unordered_map<std::string, std::string> prompts;
  std::unordered_map<std::string, ThreadAttr> threads;
  std::unordered_map<std::string, std::string> group_names;
  ElementStitches edited;
};

/// `known` are stitches that were read before: those whose text is still the same aren't read again.
ElementData read_element_data(const XmlDocument& xml, const KnownStitches& known);

}  // namespace purnel
