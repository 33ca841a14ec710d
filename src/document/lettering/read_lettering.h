#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "base/encodings/xml.h"
#include "document/document.h"
#include "document/lettering/lettering.h"
#include "document/markup/text_edits.h"

namespace purnel {

// Which objects of a design are lettering, and with which options.

/// False also for an index that names no object.
bool is_lettering(const Document& document, std::size_t index);

/// None for an object that is no lettering. It is read from the document's tree: nothing is parsed for it.
std::optional<Lettering> object_lettering(const Document& document, std::size_t index);

/// From `data-qm-lettering`, the element's lines and the `path` before it; without that attribute, from the
/// id. Colour and kind are the object's. None unless it is a `text` that has the one or the other.
std::optional<Lettering> read_lettering(const XmlDocument& xml, std::uint32_t element,
                                        const DesignObject& object);

/// Puts the first line of each lettering that stands in an id into its element, if that is empty: only what
/// is drawn has a place.
std::vector<TextEdit> empty_lettering_edits(const XmlDocument& xml);

/// What SVG does to the white space of a text that doesn't ask to have it preserved.
void collapse_text_spaces(std::vector<std::string>& chunks);

}  // namespace purnel
