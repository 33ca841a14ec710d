/*
 * Turns the text of an SVG into a document whose objects lie around (0, 0). The text is parsed
 * once, and the edits it needs for pictures, ids and empty lettering are all gathered against that
 * parse and applied together. Only if there were edits is the result parsed again. Settings, id
 * counter, page and objects are then read from the final tree, so these steps have to come after
 * the edits. Centring follows the loading of the objects, and what is worth telling the user
 * gathers in the document's differences.
 */
#include <algorithm>
#include <utility>

#include "base/error.h"
#include "document/differences/notes.h"
#include "document/document.h"
#include "document/editing/rebuild_lettering.h"
#include "document/lettering/read_lettering.h"
#include "document/markup/parse.h"
#include "document/markup/text_edits.h"
#include "document/markup/unique_ids.h"
#include "document/reading/flatten.h"
#include "document/reading/image_slots.h"
#include "document/reading/looks/looks.h"
#include "document/reading/page.h"
#include "document/reading/reload.h"
#include "geom/box.h"

namespace purnel {

namespace {

void read_settings(Document& document) {
  const XmlNode& root = document.tree->xml().root();
  // The first of these names that the root has decides, whatever its value holds; the other is
  // then not looked at.
  for (const char* name : {"data-purnel", "data-quillomark"}) {
    const XmlAttribute* attribute = XmlDocument::attribute(root, name);
    if (!attribute) continue;
    document.settings = parse_document_settings(attribute->value);
    document.hoop_saved = names_hoop(attribute->value);
    note_unknown_settings(attribute->value, document.differences);
    return;
  }
}

Point page_origin(const Document& document) {
  // Only the translation of the root's transform is used here, not its scale or rotation.
  Transform frame = root_transform(document);
  return whole_units(Point{frame.e, frame.f} * units_per_pixel);
}

/// Around the pictures that are shown.
std::optional<Box> picture_extent(const Document& document) {
  // Starting from the empty box, a design without a visible embedded picture still has an empty
  // one at the end, which becomes none.
  Box box = empty_box;
  for (const ImageSlot& slot : image_slots(document)) {
    if (slot.picture.embedded && !slot.hidden) box = box_around(box, box_around(slot.corners));
  }
  if (is_empty(box)) return std::nullopt;
  return box;
}

/// Lays the objects around (0, 0). A design of pictures alone is laid where its page or they are.
void centre_objects(Document& document) {
  std::optional<Box> extent = extent_of(document.objects);
  // Pictures count only when the objects have no extent. If the root then has a size, the page's
  // origin becomes the centre and nothing is moved.
  if (!extent && !document.image_sources->empty()) {
    if (svg_root_size(document.tree->xml().root())) {
      document.center = page_origin(document);
      return;
    }
    extent = picture_extent(document);
  }
  if (!extent) return;
  // The centre keeps what is taken from the objects: with a middle of (30, 20) they move by (-30,
  // -20), and adding the centre gives their place in the page again.
  document.center = design_middle(*extent);
  translate_objects(document.objects, -document.center);
}

}  // namespace

Document document_from_svg(std::string_view text, std::string name,
                           std::optional<std::filesystem::path> source_path) {
  Document document;
  document.name = std::move(name);
  document.source_path = std::move(source_path);
  document.source_generation = next_generation();

  auto xml = with_context(may_hold_pictures(text) ? "reading SVG image sources" : "parsing SVG",
                          [&] { return std::make_shared<const XmlDocument>(XmlDocument::parse(text)); });
  std::vector<PhotoPicture> pictures;
  std::vector<TextEdit> edits;
  // This step and the two after it measure their edits in the same old text, so none may be
  // applied before all are gathered.
  set_pictures_aside(*xml, pictures, edits);
  std::uint64_t counter = 0;
  std::ranges::move(unique_id_edits(*xml, text, counter), std::back_inserter(edits));
  std::ranges::move(empty_lettering_edits(*xml), std::back_inserter(edits));
  // Without edits the parse still matches the text and is handed on. After edits its positions
  // would be those of the old text, so the new source is parsed afresh.
  if (edits.empty()) {
    document.source = text;
    document.tree = parse_svg_tree(std::move(xml));
  } else {
    document.source = apply_text_edits(text, std::move(edits));
    document.tree = parse_svg_tree(as_bytes(document.source));
  }
  document.image_sources = std::make_shared<const std::vector<PhotoPicture>>(std::move(pictures));

  read_settings(document);
  // Read from the final tree, so that the ids just given count too. The local counter may be lower
  // than a generated id that the text already had.
  document.id_counter = highest_generated_id(document.tree->xml());
  document.page = shown_page(*document.tree);
  std::ranges::move(reload_objects(document, {}), std::back_inserter(document.differences));
  note_ignored_looks(*document.tree, document.objects, *document.image_sources, document.differences);
  note_illustrators_page(*document.tree, document.source, document.differences);
  centre_objects(document);
  rebuild_lettering(document);
  note_overrun_paths(*document.tree, document.differences);
  return document;
}

Document template_document() {
  Document document = document_from_svg(
      "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"100mm\" height=\"100mm\" "
      "viewBox=\"-50 -50 100 100\">\n</svg>\n",
      "untitled");
  // A page with neither objects nor pictures leaves the centring without an extent, so the centre
  // is set here.
  document.center = page_origin(document);
  return document;
}

}  // namespace purnel
