#include "document/editing/rebuild_lettering.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <unordered_set>

#include "base/error.h"
#include "document/attributes/lettering_ids.h"
#include "document/differences/notes.h"
#include "document/editing/add_lettering.h"
#include "document/editing/remove_objects.h"
#include "document/editing/transform_elements.h"
#include "document/editing/transformed_settings.h"
#include "document/lettering/id_tokens.h"
#include "document/lettering/layout.h"
#include "document/markup/elements.h"
#include "document/markup/text_edits.h"
#include "document/reading/inheritance.h"
#include "document/reading/objects.h"
#include "document/reading/reload.h"
#include "document/writing/write_back.h"
#include "geom/angles.h"
#include "geom/transform_measures.h"

// All letterings take each step together: a step reads the whole design again.

namespace purnel {

namespace {

constexpr double least_turn = 0.05 * std::numbers::pi / 180;

/// The second try goes without those that couldn't be drawn. More are needed only where the design has more
/// text than can be sewn.
constexpr int most_tries = 3;

/// A lettering as it was found.
struct Found {
  std::size_t index = 0;
  std::string id;
  Params params;
  Lettering lettering;
  Point middle;
  std::optional<Transform> turn;     // about its middle
  std::optional<std::uint64_t> uid;  // of the object that takes its place
};

/// The ids of texts that have a lettering there and nowhere else.
std::unordered_set<std::string_view> collect_marked_elements(const XmlDocument& xml) {
  std::unordered_set<std::string_view> ids;
  for (const XmlNode& node : xml.nodes()) {
    if (node.name == "text" && !XmlDocument::attribute(node, "data-qm-lettering") &&
        id_marks_lettering(id_of(node)))
      ids.insert(id_of(node));
  }
  return ids;
}

/// What a frame does to a line of letters, but for its size.
std::optional<Transform> turn_of(const Transform& frame, Point middle) {
  double angle = std::atan2(frame.b, frame.a);
  bool mirrored = mirrors(frame);
  if (!mirrored && !(std::abs(angle) > least_turn)) return std::nullopt;
  Point along{std::cos(angle), std::sin(angle)};
  Point down = left_of(along) * (mirrored ? -1 : 1);
  return Transform{along.x, along.y, down.x, down.y, middle.x, middle.y} *
         Transform{1, 0, 0, 1, -middle.x, -middle.y};
}

/// In the order of the objects. A copy of a text is a lettering of its own.
std::vector<Found> find_letterings(const Document& document) {
  std::unordered_set<std::string_view> marked = collect_marked_elements(document.tree->xml());
  std::vector<Found> found;
  for (std::size_t i = 0; i < document.objects.size(); ++i) {
    const DesignObject& object = document.objects[i];
    if (!marked.contains(object.id)) continue;
    std::optional<Lettering> lettering = lettering_from_id(object.id, object.thread_rgb, named_kind(object));
    if (!lettering) continue;
    Point middle = outline_middle(object);
    const Transform& frame = document.tree->node(object.source.node).transform;
    found.push_back(
        {i, object.id, object.params, std::move(*lettering), middle, turn_of(frame, middle), std::nullopt});
  }
  return found;
}

/// The groups of letterings that hold nothing to draw; a guide is nothing.
std::vector<TextEdit> empty_lettering_groups(const XmlDocument& xml) {
  std::vector<bool> draws(xml.nodes().size());
  std::vector<TextEdit> deletions;
  for (std::size_t i = draws.size(); i-- > 1;) {
    const XmlNode& node = xml.nodes()[i];
    if (is_shape_element(node) && !id_of(node).starts_with(lettering_guide_prefix)) draws[i] = true;
    if (draws[i]) {
      draws[node.parent] = true;
    } else if (node.name == "g" && id_of(node).starts_with(lettering_group_prefix) && !node.from_entity) {
      deletions.push_back({node.range.start, node.range.end, ""});
    }
  }
  return deletions;
}

void remove_old_texts(Document& document, const std::vector<Found>& letterings) {
  std::vector<std::size_t> indices;
  for (const Found& found : letterings) indices.push_back(found.index);
  remove_objects(document, std::move(indices));
  std::vector<TextEdit> deletions = empty_lettering_groups(document.tree->xml());
  if (!deletions.empty()) replace_source(document, apply_text_edits(document.source, std::move(deletions)));
}

void insert_new_texts(Document& document, std::vector<Found>& letterings) {
  std::vector<NewLettering> added;
  for (const Found& found : letterings) added.push_back({found.lettering, found.middle / 10, found.id});
  std::vector<std::optional<std::uint64_t>> uids = insert_letterings(document, added);
  for (std::size_t i = 0; i < letterings.size(); ++i) letterings[i].uid = uids[i];
}

/// The new objects come last; each gets the settings and the index that the old one had.
void replace_object_settings(std::vector<DesignObject>& objects, const std::vector<Found>& letterings) {
  ObjectPlaces now = object_places(objects);
  ObjectPlaces wanted;
  std::unordered_set<std::size_t> taken;
  for (const Found& found : letterings) {
    DesignObject& object = objects[now.at(*found.uid)];
    const std::optional<StitchKind> kind = object.params.kind;  // of its new size, unless it is named
    object.params = found.params;
    object.params.kind = kind;
    wanted.emplace(*found.uid, found.index);
    taken.insert(found.index);
  }
  std::size_t next = 0;
  for (const DesignObject& object : objects) {
    while (taken.contains(next)) ++next;
    if (wanted.emplace(object.uid, next).second) ++next;
  }
  restore_order(objects, wanted);
}

/// From where a lettering was laid out to where it was found.
Transform way_back(const DesignObject& object, const Found& found) {
  Transform turn = found.turn.value_or(Transform{});
  // Along a guide letters may lie anywhere in their box, whose middle is then another one after a turn.
  if (found.lettering.path)
    return centring_move(outline_middle(object, turn), found.middle).value_or(Transform{}) * turn;
  return turn * centring_move(outline_middle(object), found.middle).value_or(Transform{});
}

void move_into_place(Document& document, const std::vector<Found>& letterings) {
  ObjectPlaces places = object_places(document.objects);
  std::vector<ElementTransform> transforms;
  for (const Found& found : letterings) {
    const DesignObject& object = document.objects[places.at(*found.uid)];
    if (Transform way = way_back(object, found); way != Transform{}) transforms.push_back({object.id, way});
  }
  if (!transforms.empty()) transform_elements(document, transforms);
}

void turn_settings(Document& document, const std::vector<Found>& letterings) {
  ObjectPlaces places = object_places(document.objects);
  for (const Found& found : letterings) {
    if (found.turn) transform_settings(document.objects[places.at(*found.uid)], *found.turn);
  }
}

/// Takes those off the list that have no object, and says whether there were any.
bool drop_undrawn(const Document& document, std::vector<Found>& letterings) {
  ObjectPlaces places = object_places(document.objects);
  return std::erase_if(letterings,
                       [&](const Found& found) { return !found.uid || !places.contains(*found.uid); }) > 0;
}

/// None when some of them couldn't be drawn: those are then off the list.
std::optional<Document> with_new_letterings(Document document, std::vector<Found>& letterings) {
  remove_old_texts(document, letterings);
  insert_new_texts(document, letterings);
  if (drop_undrawn(document, letterings)) return std::nullopt;
  replace_object_settings(document.objects, letterings);
  sync_source(document);
  if (drop_undrawn(document, letterings)) return std::nullopt;
  move_into_place(document, letterings);
  if (drop_undrawn(document, letterings)) return std::nullopt;
  turn_settings(document, letterings);
  return document;
}

void note_lost_lines(Document& document, const std::vector<Found>& letterings) {
  auto loses = [](const Found& found) {
    return !is_switched_off(found.params) && loses_lines(found.lettering);
  };
  if (std::ranges::any_of(letterings, loses)) document.differences.emplace_back(lost_lines_note);
}

void note_sewn_as_drawn(Document& document, const std::string& reason) {
  document.notes.push_back("Couldn't lay out the lettering again (" + reason +
                           "); it's sewn as it was drawn.");
}

}  // namespace

void rebuild_lettering(Document& document) {
  if (document.lettering_ids.empty()) return;
  std::vector<Found> letterings = find_letterings(document);
  const std::size_t wanted = letterings.size();
  bool is_rebuilt = false;
  try {
    for (int tries = 0; tries < most_tries && !is_rebuilt && !letterings.empty(); ++tries) {
      if (std::optional<Document> rebuilt = with_new_letterings(document, letterings)) {
        document = std::move(*rebuilt);
        is_rebuilt = true;
        note_lost_lines(document, letterings);
      }
    }
    if (wanted > (is_rebuilt ? letterings.size() : 0))
      note_sewn_as_drawn(document, "it has no letters to sew, or too many");
  } catch (const Error& error) {
    note_sewn_as_drawn(document, error.causes().empty() ? error.message() : error.causes().back());
  }
}

}  // namespace purnel
