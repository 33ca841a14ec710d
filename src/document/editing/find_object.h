#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>

#include "base/error.h"
#include "document/document.h"
#include "document/writing/write_back.h"

namespace purnel {

// An edit is asked for by index, and finds its object again by uid.

/// Throws an `Error` when there is none.
inline const DesignObject& object_at(const Document& document, std::size_t index) {
  if (index >= document.objects.size()) throw Error("no object " + std::to_string(index));
  return document.objects[index];
}

/// For one object; `object_places` answers for many.
inline std::optional<std::size_t> index_of(const Document& document, std::optional<std::uint64_t> uid) {
  auto found = std::ranges::find(document.objects, uid, &DesignObject::uid);
  if (found == document.objects.end()) return std::nullopt;
  return found - document.objects.begin();
}

/// Writes the objects back into the text, and gives the index that this one has then. Throws an `Error` when
/// there is none.
inline std::size_t synced_index(Document& document, std::size_t index) {
  std::uint64_t uid = object_at(document, index).uid;
  sync_source(document);
  std::optional<std::size_t> now = index_of(document, uid);
  if (!now) throw Error("object vanished");
  return *now;
}

}  // namespace purnel
