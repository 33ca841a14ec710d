#pragma once

#include <string>

#include "document/attributes/percent.h"
#include "document/document.h"
#include "document/reading/objects.h"

namespace purnel {

/// The id in which a drawing program keeps a lettering.
inline std::string lettering_id(const std::string& name, const std::string& options,
                                const std::string& text) {
  return name + "_type=" + percent_encode_id_text(options) + "_txt=" + percent_encode_id_text(text);
}

/// On a page of 100 mm, whose user units are mm.
inline Document design_of(const std::string& content) {
  return document_from_svg(
      "<svg data-purnel='' width='100mm' height='100mm' viewBox='0 0 100 100'>" + content + "</svg>", "text");
}

/// In mm from the page's corner.
inline Box page_box(const Document& document, std::size_t index) {
  Box box = extent_of({document.objects.at(index)}).value();
  return {(box.min + document.center) / 10, (box.max + document.center) / 10};
}

}  // namespace purnel
