#pragma once

#include <string>

#include "document/document.h"
#include "document/markup/style_references.h"

namespace purnel {

struct WrittenDocument {
  std::string source;
  RenamedIds renamed;
};

/// The design's text with what changed in the objects and the settings since it was read.
///
/// Settings go into the ids of their elements, hand-placed stitches into attributes of theirs, and the
/// settings of the whole design into the root element. All else stays byte for byte as it was.
WrittenDocument serialize_document(const Document& document);

/// Writes the objects back into the text and reads them from there again, the same objects with the same
/// uids. Every edit of the text begins with this.
void sync_source(Document& document);

}  // namespace purnel
