#include "document/editing/transform_objects.h"

#include <algorithm>
#include <set>
#include <string>

#include "base/error.h"
#include "document/editing/transform_elements.h"
#include "document/editing/transformed_settings.h"
#include "document/writing/write_back.h"

namespace purnel {

namespace {

/// The ids of the objects' elements once the text holds the objects as they are.
std::set<std::string> synced_ids(Document& document, const std::vector<std::size_t>& indices) {
  std::set<std::uint64_t> uids;
  for (std::size_t index : indices) {
    if (index < document.objects.size()) uids.insert(document.objects[index].uid);
  }
  sync_source(document);
  std::set<std::string> ids;
  for (const DesignObject& object : document.objects) {
    if (uids.contains(object.uid)) ids.insert(object.id);
  }
  return ids;
}

}  // namespace

void transform_objects(Document& document, const std::vector<std::size_t>& indices,
                       const Transform& transform) {
  if (indices.empty() || transform == Transform{}) return;
  if (!transform.inverse()) throw Error("that would flatten the object to nothing");
  std::set<std::string> ids = synced_ids(document, indices);
  auto is_target = [&](const DesignObject& object) { return ids.contains(object.id); };
  bool whole_design = std::ranges::all_of(document.objects, is_target);

  std::vector<ElementTransform> transforms;
  for (const std::string& id : ids) transforms.push_back({id, transform});
  transform_elements(document, transforms);

  for (DesignObject& object : document.objects) {
    if (!is_target(object)) continue;
    if (whole_design && object.params.via) transform_route(*object.params.via, transform);
    transform_settings(object, transform);
    transform_hand_stitches(document, object, transform);
  }
}

}  // namespace purnel
