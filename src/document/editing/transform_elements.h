#pragma once

#include <string>
#include <vector>

#include "document/document.h"

namespace purnel {

struct ElementTransform {
  std::string id;
  Transform transform;  // in the design's frame
};

/// Writes each transform into the `transform` attribute of its element, and reads the objects again, once
/// for all. That is only the drawing's share of the work: see `transform_objects`. What style rules did to
/// the element's place goes into the attribute too.
///
/// The text must hold the objects as they are (`sync_source`). Throws an `Error` for an element that isn't
/// there, isn't drawn or lies in a flattened group; nothing has changed then.
void transform_elements(Document& document, const std::vector<ElementTransform>& transforms);

}  // namespace purnel
