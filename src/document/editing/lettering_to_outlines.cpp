#include "document/editing/lettering_to_outlines.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "base/error.h"
#include "document/attributes/edited_path.h"
#include "document/attributes/id_words.h"
#include "document/editing/add_lettering.h"
#include "document/editing/find_object.h"
#include "document/editing/hand_stitches.h"
#include "document/editing/remove_objects.h"
#include "document/lettering/id_tokens.h"
#include "document/lettering/read_lettering.h"
#include "document/markup/elements.h"
#include "document/markup/svg_values.h"
#include "document/markup/unique_ids.h"
#include "document/reading/reload.h"
#include "document/writing/write_back.h"
#include "geom/polygons/shapes.h"
#include "geom/ring.h"
#include "svg/style/style_guard.h"

namespace purnel {

namespace {

constexpr Transform to_mm{0.1, 0, 0, 0.1, 0, 0};

std::string outlines_id(const XmlDocument& xml, std::string_view text_id, const Lettering& lettering) {
  std::vector<std::string> pieces = id_name_words(text_id);
  std::erase(pieces, "text");
  if (pieces.empty()) pieces = {"text"};
  pieces.emplace_back("outlines");
  for (std::string& token : lettering_attr_text(lettering)) pieces.push_back(std::move(token));
  std::string base;
  for (const std::string& piece : pieces) add_id_piece(base, piece);
  return ids_in_use(xml).add_numbered(base);
}

/// Even-odd, but for letters that overlap, as those of script fonts do: it would cut holes where they meet.
std::string fill_rule_for(const Shape& rings) {
  auto area = [&](FillRule rule) {
    double sum = 0;
    for (const OverlayPolygon& polygon : overlay_shape(rings, rule)) sum += area_without_holes(polygon);
    return sum;
  };
  constexpr double unseen_area = 0.01;
  return area(FillRule::NonZero) - area(FillRule::EvenOdd) > unseen_area ? "nonzero" : "evenodd";
}

std::string drawing_group(Document& document, const DesignObject& letters, const std::string& id) {
  Transform frame = root_transform_inverse(document);
  std::string data =
      bezier_path_to_svg_data(transform_bezier_path(rings_to_subpaths(letters.outline.rings), to_mm));
  std::string colour = hex_text(letters.thread_rgb);
  std::string rule = fill_rule_for(letters.outline.rings);
  StyleGuard guard(document.tree->xml());
  std::string style = guard.style_attribute(
      {{"fill", colour}, {"fill-rule", rule}, {"stroke", "none"}, {"marker", "none"}}, Transform{});
  std::string path = "<path id=\"" + xml_escape(id) + "\" d=\"" + data + "\" fill=\"" + colour +
                     "\" fill-rule=\"" + rule + "\"" + style + "/>";
  std::string group = "<g id=\"qm-drawing-" + std::to_string(++document.id_counter) + "\" transform=\"" +
                      matrix_text(frame) + "\"" + guard.style_attribute({}, frame) + ">" + path + "</g>\n";
  return with_root_prefix(group, document.tree->xml().root());
}

/// Where the child of the root begins that holds an object.
std::size_t top_level_start(const XmlDocument& xml, const DesignObject& object) {
  std::unordered_map<std::string_view, std::uint32_t> elements = id_index(xml);
  auto found = elements.find(object.id);
  if (found == elements.end()) throw Error("element " + object.id + " not found");
  const XmlNode* element = &xml.node(found->second);
  while (element->parent != 0) element = &xml.node(element->parent);
  return element->range.start;
}

void hand_over(const DesignObject& letters, Document& document, std::size_t index) {
  DesignObject& outlines = document.objects[index];
  outlines.params = letters.params;
  outlines.thread_rgb = outlines.svg_rgb = letters.thread_rgb;
  outlines.seen_rgb.reset();
  if (!letters.edited) return;
  const EditedPath& stitches = *letters.edited;
  set_object_edited(document, index,
                    edited_path_from_rings(edited_rings_shifted(stitches, letters.origin), stitches.kinds,
                                           stitches.stops, outlines.origin));
}

}  // namespace

std::size_t lettering_to_outlines(Document& document, std::size_t index) {
  std::optional<Lettering> lettering = object_lettering(document, index);
  if (!lettering) throw Error("that object isn't lettering");
  if (!document.objects[index].outline.is_area())
    throw Error("the lettering has no outlines: its font draws letters as single lines");
  const DesignObject letters = document.objects[synced_index(document, index)];

  std::string id = outlines_id(document.tree->xml(), letters.id, *lettering);
  std::size_t place = top_level_start(document.tree->xml(), letters);
  replace_source(document,
                 apply_text_edits(document.source, {{place, place, drawing_group(document, letters, id)}}));
  if (std::optional<std::size_t> old = index_of(document, letters.uid)) remove_objects(document, {*old});

  auto outlines = std::ranges::find(document.objects, id, &DesignObject::id);
  if (outlines == document.objects.end()) throw Error("outlines vanished");
  index = static_cast<std::size_t>(outlines - document.objects.begin());
  hand_over(letters, document, index);
  return index;
}

std::vector<std::size_t> outline_lettering_targets(Document& document,
                                                   const std::vector<std::size_t>& indices) {
  std::vector<std::uint64_t> uids, letterings;
  for (std::size_t index : indices) {
    if (index >= document.objects.size()) continue;
    uids.push_back(document.objects[index].uid);
    if (object_lettering(document, index)) letterings.push_back(uids.back());
  }
  if (letterings.empty()) return indices;
  for (std::uint64_t uid : letterings) {
    std::optional<std::size_t> index = index_of(document, uid);
    if (!index) continue;  // it was named twice
    std::size_t outlines = lettering_to_outlines(document, *index);
    std::ranges::replace(uids, uid, document.objects[outlines].uid);
  }
  ObjectPlaces places = object_places(document.objects);
  std::vector<std::size_t> result;
  for (std::uint64_t uid : uids) {
    if (auto place = places.find(uid); place != places.end()) result.push_back(place->second);
  }
  return result;
}

BezierPath rings_to_subpaths(const Shape& rings) {
  BezierPath path;
  for (const Ring& ring : rings) {
    if (ring.size() < 3) continue;
    BezierSubpath& subpath = path.emplace_back();
    subpath.closed = true;
    for (Point point : ring) subpath.nodes.push_back({point, point, point});
  }
  return path;
}

}  // namespace purnel
