#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <unordered_map>
#include <vector>

#include "document/document.h"
#include "document/markup/style_references.h"
#include "document/markup/text_edits.h"

namespace purnel {

using KeptUids = std::map<ObjectKey, std::uint64_t>;

/// Take it before an edit and give it to `reload_objects` after: objects whose element is still there
/// then keep their `uid`.
KeptUids uid_map(const std::vector<DesignObject>& objects, const RenamedIds& renamed = {});

/// Reads the objects, and what else elements say about themselves, from `document.source` again. Edits
/// of the text end with this, but for the few that mend the objects themselves. Gives the differences between
/// the drawing and what is sewn of it.
///
/// Throws an `Error` when the text is no SVG; the objects are then as they were.
std::vector<std::string> reload_objects(Document& document, const KeptUids& kept_uids);

/// Gives the document new generations, as whoever changes its objects without reading them again has to.
inline void mark_changed(Document& document) {
  document.source_generation = document.design_generation = next_generation();
}

/// Where each object stands in the list, by uid.
using ObjectPlaces = std::unordered_map<std::uint64_t, std::size_t>;
ObjectPlaces object_places(const std::vector<DesignObject>& objects);

/// Brings the objects back into an order that the text can't always say: copies of one element share its id,
/// and with it their place. New objects come last.
void restore_order(std::vector<DesignObject>& objects, const ObjectPlaces& places);

/// Replaces the text and reads the objects from it, keeping their uids.
void replace_source(Document& document, std::string source, const RenamedIds& renamed = {});

/// The same by edits of the text. The objects also keep their order.
void edit_source(Document& document, std::vector<TextEdit> edits);

void translate_objects(std::vector<DesignObject>& objects, Point by);

}  // namespace purnel
