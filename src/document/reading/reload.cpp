#include "document/reading/reload.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "document/attributes/edited_path.h"
#include "document/markup/layers.h"
#include "document/markup/parse.h"
#include "document/reading/covered_ends.h"
#include "document/reading/element_data.h"
#include "document/reading/image_slots.h"
#include "document/reading/looks/looks.h"
#include "document/reading/text_objects.h"

namespace purnel {

namespace {

KnownStitches known_stitches(const std::vector<DesignObject>& objects) {
  KnownStitches paths;
  for (const DesignObject& object : objects) {
    if (object.edited) paths.emplace(std::pair(object.id, object.part), object.edited);
  }
  return paths;
}

void drop_layer_groups(std::vector<DesignObject>& objects, const XmlDocument& xml) {
  std::unordered_set<std::string> layers = layer_group_ids(xml);
  if (layers.empty()) return;
  for (DesignObject& object : objects) {
    std::erase_if(object.groups, [&](const std::string& id) { return layers.contains(id); });
  }
}

/// Objects with equal places stay as they are. Nearly always all do, and moving them takes its time.
template <class PlaceOf>
void sort_by(std::vector<DesignObject>& objects, const PlaceOf& place) {
  auto before = [&](const DesignObject& a, const DesignObject& b) { return place(a) < place(b); };
  if (!std::is_sorted(objects.begin(), objects.end(), before)) {
    std::stable_sort(objects.begin(), objects.end(), before);
  }
}

/// Objects without an order of their own come last.
void sort_by_order(std::vector<DesignObject>& objects) {
  sort_by(objects, [](const DesignObject& object) {
    return object.params.order.value_or(std::numeric_limits<std::uint32_t>::max());
  });
}

/// Every copy of an element is sewn with its stitches, turned as the copy is.
void place_edited(std::vector<DesignObject>& objects, const ElementStitches& paths) {
  for (DesignObject& object : objects) {
    auto found = paths.find({object.source.element, object.part});
    if (found == paths.end() || object.edited) continue;
    const std::optional<Transform>& turn = object.source.turn;
    object.edited = turn ? edited_path_transformed(*found->second, *turn) : found->second;
  }
}

void give_photos(std::vector<DesignObject>& objects, const Document& document, const XmlDocument& xml) {
  std::unordered_map<std::string, PhotoPicture> pictures = photo_pictures(xml, *document.image_sources);
  for (DesignObject& object : objects) {
    if (auto found = pictures.find(object.id); object.part == ElementPart::Fill && found != pictures.end())
      object.photo = found->second;
  }
}

}  // namespace

KeptUids uid_map(const std::vector<DesignObject>& objects, const RenamedIds& renamed) {
  KeptUids uids;
  for (const DesignObject& object : objects) {
    ObjectKey key = key_of(object);
    if (auto found = renamed.find(key.id); found != renamed.end()) key.id = found->second;
    uids[std::move(key)] = object.uid;
  }
  return uids;
}

std::vector<std::string> reload_objects(Document& document, const KeptUids& kept_uids) {
  mark_changed(document);
  std::shared_ptr<const SvgTree> tree = parsed_tree(document);
  const XmlDocument& xml = tree->xml();
  ElementData data = read_element_data(xml, known_stitches(document.objects));

  ReadObjects read = objects_from_tree(*tree);
  std::vector<DesignObject>& objects = read.objects;
  std::erase_if(objects, [&](const DesignObject& object) {
    return !document.removed_parts.empty() && document.removed_parts.contains(key_of(object));
  });
  settle_looks(*tree, document.page, *document.image_sources, read);
  note_missing_fonts(*tree, objects, read.notes);
  drop_layer_groups(objects, xml);
  sort_by_order(objects);
  place_edited(objects, data.edited);
  take_covered_ends_off(objects);
  for (DesignObject& object : objects) {
    auto kept = kept_uids.find(key_of(object));
    object.uid = kept != kept_uids.end() ? kept->second : document.next_uid++;
  }
  give_photos(objects, document, xml);
  translate_objects(objects, -document.center);

  document.objects = std::move(objects);
  document.unseen = std::move(read.unseen);
  document.notes = std::move(read.notes);
  document.tree = std::move(tree);
  document.lettering_ids = std::move(data.lettering_ids);
  document.prompts = std::move(data.prompts);
  document.threads = std::move(data.threads);
  document.group_names = std::move(data.group_names);
  return std::move(read.differences);
}

ObjectPlaces object_places(const std::vector<DesignObject>& objects) {
  ObjectPlaces places;
  for (std::size_t i = 0; i < objects.size(); ++i) places.emplace(objects[i].uid, i);
  return places;
}

void restore_order(std::vector<DesignObject>& objects, const ObjectPlaces& places) {
  sort_by(objects, [&](const DesignObject& object) {
    auto found = places.find(object.uid);
    return found == places.end() ? std::numeric_limits<std::size_t>::max() : found->second;
  });
}

void replace_source(Document& document, std::string source, const RenamedIds& renamed) {
  KeptUids uids = uid_map(document.objects, renamed);
  document.tree = parse_svg_tree(as_bytes(source));
  document.source = std::move(source);
  reload_objects(document, uids);
}

void edit_source(Document& document, std::vector<TextEdit> edits) {
  ObjectPlaces places = object_places(document.objects);
  replace_source(document, apply_text_edits(document.source, std::move(edits)));
  restore_order(document.objects, places);
}

void translate_objects(std::vector<DesignObject>& objects, Point by) {
  for (DesignObject& object : objects) {
    object.origin += by;
    for (Shape* rings : {&object.outline.rings, &object.outline.clipped}) {
      for (Ring& ring : *rings)
        for (Point& point : ring) point += by;
    }
    for (LinePath& line : object.outline.lines) {
      for (Point& point : line.points) point += by;
    }
  }
}

}  // namespace purnel
