#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "document/design_object.h"

namespace purnel {

/// What the text is to say about one object.
struct WrittenObject {
  const DesignObject* object = nullptr;
  Params params;
};

/// `order` is the object's place in the sewing order, where the order of the text doesn't say it. The
/// thread is written where it isn't the colour that the element has anyway.
Params params_to_write(const DesignObject& object, std::optional<std::uint32_t> order);

/// One element and what was made of it.
struct WrittenElement {
  std::string_view id;                 // as it stands
  std::vector<WrittenObject> fills;    // several when `use` shows the element more than once
  std::vector<WrittenObject> strokes;  // likewise
  bool fill_removed = false;           // out of the design, while the element had to stay
  bool stroke_removed = false;
  std::vector<std::string> text_tokens;  // what the id of a lettering says about its text
};

/// The id from which the element's objects get the settings they have now: the words of its name, the
/// settings of its fill, then those of its stroke.
std::string written_id(const WrittenElement& element);

}  // namespace purnel
