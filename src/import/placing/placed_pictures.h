#pragma once

#include <string>

#include "base/encodings/xml.h"
#include "document/document.h"

namespace purnel {

/// Objects that are sewn as photos bring their pictures along, and patterns theirs. `group` is about to be added
/// to the document, with ids of its own; `added` is the drawing it comes from, pictures and all.
void bring_pictures(Document& document, const XmlDocument& added, std::string& group);

}  // namespace purnel
