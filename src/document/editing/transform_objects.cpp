/*
 * Carries a transform through everything that belongs to the chosen objects, in an order that
 * matters. The text is synced and the rounded corners are worked out from the old shapes; then the
 * elements are transformed and the objects read again. Settings, hand stitches and routes follow
 * on the new objects, and corners and lettering come last. Positions in the list may change on the
 * way, so the choice is carried along by uid and id.
 */
#include "document/editing/transform_objects.h"

#include <algorithm>
#include <map>
#include <set>
#include <string>

#include "base/error.h"
#include "document/editing/element_corners.h"
#include "document/editing/find_object.h"
#include "document/editing/scaled_lettering.h"
#include "document/editing/shape_to_path.h"
#include "document/editing/transform_elements.h"
#include "document/editing/transformed_settings.h"
#include "document/markup/svg_values.h"
#include "document/reading/page.h"
#include "document/writing/write_back.h"

namespace purnel {

namespace {

/// The ids of the objects' elements once the text holds the objects as they are.
std::set<std::string> synced_ids(Document& document, const std::vector<std::size_t>& indices) {
  // Uids are noted before the sync and ids looked up after it, because the sync may change them.
  // The set holds an id once even if two objects share it, so their element is transformed only
  // once.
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

/// The rounded corners that the transform would make oval, as they are to be instead; by uid.
std::map<std::uint64_t, CornerData> corners_to_redo(const Document& document, std::set<std::string> ids,
                                                    const Transform& transform) {
  std::map<std::uint64_t, CornerData> redone;
  // Even scaling, turning and mirroring keep round corners round. Scaling by 2 across and 1 down
  // would make a corner of radius 5 an oval of 10 by 5.
  if (similarity_scale(transform)) return redone;
  for (const DesignObject& object : document.objects) {
    // `ids` is a copy to be used up: the first object with an id claims the element, and a second
    // one finds the id gone.
    const SvgNode* node = ids.erase(object.id) > 0 ? document.tree->find(object.id) : nullptr;
    if (!node) continue;
    if (auto corners = corners_in_design(document.tree->xml().node(node->element),
                                         design_frame(document, node->transform)))
      redone.emplace(object.uid, transformed_corners(std::move(*corners), transform));
  }
  return redone;
}

void redo_corners(Document& document, const std::map<std::uint64_t, CornerData>& corners) {
  std::vector<PathEdit> edits;
  // The edits want positions in the list as it is now, hence the search by uid after the objects
  // have been read again.
  for (std::size_t i = 0; i < document.objects.size(); ++i) {
    if (auto found = corners.find(document.objects[i].uid); found != corners.end())
      edits.push_back(corner_edit(i, found->second));
  }
  shape_to_path(document, edits);
}

}  // namespace

void transform_objects(Document& document, const std::vector<std::size_t>& indices,
                       const Transform& transform) {
  if (indices.empty() || transform == Transform{}) return;
  // Tested before the sync, so a refusal here changes nothing.
  if (!transform.inverse()) throw Error("that would flatten the object to nothing");
  std::set<std::string> ids = synced_ids(document, indices);
  auto is_target = [&](const DesignObject& object) { return ids.contains(object.id); };
  // Goes by id: choosing only the fill of an element counts its stroke as chosen too.
  bool whole_design = std::ranges::all_of(document.objects, is_target);
  // Has to come before transform_elements, as it needs the corners as they were.
  std::map<std::uint64_t, CornerData> corners = corners_to_redo(document, ids, transform);

  std::vector<ElementTransform> transforms;
  for (const std::string& id : ids) transforms.push_back({id, transform});
  // The objects are read again here, so references to the old ones no longer hold. `is_target`
  // still works because it compares ids.
  transform_elements(document, transforms);

  std::vector<std::uint64_t> letterings;
  for (DesignObject& object : document.objects) {
    if (!is_target(object)) continue;
    if (whole_design && object.params.via) transform_route(*object.params.via, transform);
    transform_settings(object, transform);
    transform_hand_stitches(document, object, transform);
    if (document.lettering_ids.contains(object.id)) letterings.push_back(object.uid);
  }
  redo_corners(document, corners);
  // Folding may change the list, so each lettering is looked up afresh by its uid; one that is
  // gone is passed over.
  for (std::uint64_t uid : letterings) {
    if (std::optional<std::size_t> index = index_of(document, uid))
      fold_scale_into_lettering(document, *index);
  }
}

}  // namespace purnel
