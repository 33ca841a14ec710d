#pragma once

#include <cstddef>
#include <memory>
#include <utility>

#include "document/document.h"
#include "document/reading/reload.h"

namespace purnel {

/// Gives an object stitches placed by hand, or with null takes them away. Neither an index without an object
/// nor the same stitches again count as a change of the design.
inline void set_object_edited(Document& document, std::size_t index,
                              std::shared_ptr<const EditedPath> edited) {
  if (index >= document.objects.size()) return;
  std::shared_ptr<const EditedPath>& old = document.objects[index].edited;
  if (old && edited ? old->text == edited->text : old == edited) return;
  old = std::move(edited);
  mark_changed(document);
}

}  // namespace purnel
