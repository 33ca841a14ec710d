/*
 * Gives objects new outlines by rewriting their elements in the SVG text as `path`s.
 * `shape_to_path` first checks the edits and has lettering turned into outlines, then brings the
 * source up to date, and only after that works out where each element stands. Objects are followed
 * by uid through these steps, since indices may change on the way. Each outline is brought from
 * the design's frame into that of its element, and the text edits are applied in one go at the
 * end.
 */
#include "document/editing/shape_to_path.h"

#include <algorithm>
#include <set>
#include <span>
#include <string>

#include "base/error.h"
#include "document/editing/drawn_path.h"
#include "document/editing/element_corners.h"
#include "document/editing/find_object.h"
#include "document/editing/lettering_to_outlines.h"
#include "document/markup/elements.h"
#include "document/markup/text_edits.h"
#include "document/reading/reload.h"
#include "document/writing/write_back.h"
#include "svg/style/css_selector.h"

namespace purnel {

namespace {

// The attributes that speak of an element's old outline.
constexpr std::string_view of_every_element[] = {"data-qm-effect", corners_attribute};
constexpr std::string_view of_a_line[] = {"x1", "y1", "x2", "y2"};
constexpr std::string_view of_other_shapes[] = {"x",  "y",  "width", "height", "rx", "ry",
                                                "cx", "cy", "r",     "points", "d"};

// An attribute with a namespace prefix is a different one, even if the rest of its name matches,
// and stays.
bool is_one_of(const XmlAttribute& attribute, std::span<const std::string_view> names) {
  return attribute.prefix.empty() && std::ranges::find(names, attribute.name) != names.end();
}

/// An outline as its element says it.
struct OutlineText {
  std::string data;
  // Set only if `data` was rounded from these very corners; otherwise the attribute is left out.
  std::optional<std::string> corners;

  /// What stands between the quotes of `d`. With corners, the closing one ends their attribute.
  std::string between(char quote) const {
    std::string text = xml_escape(data, quote);
    if (corners)
      text += quote + (" " + std::string(corners_attribute) + "=") + quote + xml_escape(*corners, quote);
    return text;
  }
};

// With corners, the rounding is done anew in the element's frame, so that `d` and the corner
// attribute agree. If that yields nothing, the path that came with the edit is used and the corner
// data is dropped.
OutlineText outline_text(const PathEdit& edit, const Transform& to_design) {
  std::optional<Transform> to_element = to_design.inverse();
  // A flattening transform has no inverse, so no outline in the element's frame could give the
  // wanted one.
  if (!to_element) throw Error("the object is squashed flat");
  std::optional<CornerData> corners =
      edit.corners ? corners_for_element(*edit.corners, to_design) : std::nullopt;
  if (std::optional<BezierPath> rounded = corners ? rounded_corner_path(*corners) : std::nullopt)
    return {bezier_path_to_svg_data(*rounded), corner_data_text(*corners)};
  return {bezier_path_to_svg_data(transform_bezier_path(edit.path, *to_element)), std::nullopt};
}

void rewrite_path(const Document& document, const XmlNode& path, const OutlineText& outline,
                  std::vector<TextEdit>& edits) {
  // The old effect and corner attributes describe the outline that is being replaced. Corners of
  // the new one, if it has some, are written along with `d`.
  for (const XmlAttribute& attribute : path.attributes) {
    if (is_one_of(attribute, of_every_element))
      edits.push_back(attribute_removal(attribute, document.source));
  }
  const XmlAttribute* data = plain_attribute(path, "d");
  if (!data) throw Error(std::string(id_of(path)) + " has no path data");
  edits.push_back({data->value_range.start, data->value_range.end, outline.between(data->quote)});
}

// The other attributes are copied as they stand in the source, with their own quotes and escapes,
// so they need no escaping here. The new element takes up the whole range of the old one.
TextEdit path_in_place_of(const Document& document, const XmlNode& shape, const OutlineText& outline) {
  std::string text = with_root_prefix("<path", document.tree->xml().root());
  for (const XmlAttribute& attribute : shape.attributes) {
    bool is_geometry =
        shape.name == "line" ? is_one_of(attribute, of_a_line) : is_one_of(attribute, of_other_shapes);
    if (is_geometry || is_one_of(attribute, of_every_element)) continue;
    text.append(" ").append(text_in(document.source, attribute.whole));
  }
  return {shape.range.start, shape.range.end, text + " d=\"" + outline.between('"') + "\"/>"};
}

void rewrite_element(const Document& document, std::size_t index, const PathEdit& edit,
                     std::vector<TextEdit>& edits) {
  DrawnOutline drawn = drawn_path(document, index);
  OutlineText outline = outline_text(edit, drawn.to_design);
  const XmlNode& element = document.tree->xml().node(drawn.element);
  // What an entity expands to has no place of its own in the source that could be edited.
  if (element.from_entity) throw Error("element " + document.objects[index].id + " not found");
  if (element.name == "path") {
    rewrite_path(document, element, outline, edits);
  } else {
    edits.push_back(path_in_place_of(document, element, outline));
  }
}

/// The uid of each edit's object, once none of them is lettering any more.
std::vector<std::uint64_t> target_uids(Document& document, const std::vector<PathEdit>& edits) {
  // All edits are checked before lettering is touched, so an empty outline or a wrong index leaves
  // the document unchanged.
  std::vector<std::size_t> indices;
  for (const PathEdit& edit : edits) {
    if (edit.path.empty()) throw Error("a path needs at least two points");
    object_at(document, edit.index);
    indices.push_back(edit.index);
  }
  std::vector<std::uint64_t> uids;
  // Relies on the indices coming back in the order of the edits, as uids and edits are paired by
  // position. One that was dropped would shift the pairs, which the count below catches.
  for (std::size_t index : outline_lettering_targets(document, indices))
    uids.push_back(document.objects[index].uid);
  if (uids.size() != edits.size()) throw Error("the object went away");
  return uids;
}

}  // namespace

void shape_to_path(Document& document, const std::vector<PathEdit>& edits) {
  if (edits.empty()) return;
  std::vector<std::uint64_t> uids = target_uids(document, edits);
  sync_source(document);
  // Looked up after `sync_source`, because places from before it may no longer hold.
  ObjectPlaces places = object_places(document.objects);
  std::set<std::string_view> rewritten;  // ids
  std::vector<TextEdit> text_edits;
  for (std::size_t i = 0; i < edits.size(); ++i) {
    auto place = places.find(uids[i]);
    if (place == places.end()) throw Error("the object went away");
    // The fill and stroke objects of one element share its id. Two edits for them would overlap in
    // the text.
    if (rewritten.insert(document.objects[place->second].id).second)
      rewrite_element(document, place->second, edits[i], text_edits);
  }
  // Each throw above comes before this line, so a failure at the third object doesn't leave the
  // first two rewritten.
  edit_source(document, std::move(text_edits));
}

// One radius above 0 in any of the lists is enough: {0, 0} and {0, 3} round, {0, 0} alone doesn't.
// The corners go along with the rounded path so that they can be stored.
PathEdit corner_edit(std::size_t index, const CornerData& corners) {
  auto rounds_some = [](const std::vector<double>& radii) {
    return std::ranges::any_of(radii, [](double radius) { return radius > 0; });
  };
  if (std::ranges::none_of(corners.radii, rounds_some)) return {corners.path, index, std::nullopt};
  return {round_bezier_corners(corners.path, corners.radii), index, corners};
}

void set_corner_path(Document& document, std::size_t index, const CornerData& corners) {
  shape_to_path(document, {corner_edit(index, corners)});
}

void set_plain_path(Document& document, std::size_t index, BezierPath path) {
  set_plain_paths(document, {{index, std::move(path)}});
}

void set_plain_paths(Document& document, std::vector<std::pair<std::size_t, BezierPath>> paths) {
  std::vector<PathEdit> edits;
  // Without corners in the edit, a corner attribute that the element has is removed as well.
  for (auto& [index, path] : paths) edits.push_back({std::move(path), index, std::nullopt});
  shape_to_path(document, edits);
}

}  // namespace purnel
