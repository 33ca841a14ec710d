#include <algorithm>
#include <string>

#include "base/error.h"
#include "base/numbers.h"
#include "document/differences/notes.h"
#include "document/markup/elements.h"
#include "document/markup/layers.h"
#include "document/markup/parse.h"
#include "document/markup/svg_values.h"
#include "document/markup/text_edits.h"
#include "document/markup/unique_ids.h"
#include "document/reading/flatten.h"
#include "document/reading/looks/looks.h"
#include "document/reading/page.h"
#include "document/reading/reload.h"
#include "document/reading/text_objects.h"
#include "document/writing/write_back.h"
#include "import/place.h"
#include "import/placing/placed_frame.h"
#include "import/placing/placed_pictures.h"
#include "svg/writer.h"

namespace purnel {

namespace {

/// What goes into the new group, and the transform it was drawn under.
struct Content {
  std::string text;
  Transform transform;
};

std::string_view inner_text(const XmlNode& element, std::string_view text) {
  return text.substr(element.start_tag.end, element.end_tag.start - element.start_tag.end);
}

std::vector<const XmlNode*> element_children(const XmlDocument& xml, const XmlNode& parent) {
  std::vector<const XmlNode*> children;
  for (std::uint32_t i = parent.first_child; i != XmlNode::none; i = xml.node(i).next_sibling) {
    if (xml.node(i).is_element()) children.push_back(&xml.node(i));
  }
  return children;
}

/// Whether a group does nothing but bring a transform. Its `style` repeats what its other attributes say, and
/// the id of a wrapper tells nobody anything.
bool only_transforms(const XmlNode& group) {
  return group.name == "g" &&
         std::all_of(group.attributes.begin(), group.attributes.end(), [](const XmlAttribute& attribute) {
           return attribute.name == "transform" || attribute.name == "style" ||
                  (attribute.name == "id" && is_wrapper_group_id(attribute.value));
         });
}

/// The content of the writer's text. A single group that only brings a transform is taken apart: the new
/// group can do that.
Content unwrapped(std::string_view text) {
  XmlDocument xml = with_context("normalizing the added SVG", [&] { return XmlDocument::parse(text); });
  std::vector<const XmlNode*> children = element_children(xml, xml.root());
  bool has_defs = children.size() == 2 && children[0]->name == "defs";
  if (children.size() == 1 || has_defs) {
    const XmlNode& group = *children.back();
    if (only_transforms(group) && !element_children(xml, group).empty()) {
      Content content;
      if (has_defs)
        content.text =
            text.substr(children[0]->range.start, children[0]->range.end - children[0]->range.start);
      content.text += inner_text(group, text);
      if (const XmlAttribute* transform = XmlDocument::attribute(group, "transform")) {
        content.transform = parse_transform_attr(transform->value);
      }
      return content;
    }
  }
  return {std::string(inner_text(xml.root(), text)), {}};
}

std::map<std::uint32_t, SvgOpening> openings_in_pixels(std::map<std::uint32_t, SvgOpening> openings) {
  for (auto& [node, opening] : openings) {
    for (Ring& ring : opening.area) {
      for (Point& point : ring) point = point / units_per_pixel;
    }
  }
  return openings;
}

double scale_to_fit(Point size, const AddOptions& options) {
  auto factor = [](double wanted_mm, double pixels) {
    return wanted_mm * 10 / units_per_pixel / std::max(pixels, 1e-9);
  };
  if (options.width && options.height) {
    return std::min(factor(*options.width, size.x), factor(*options.height, size.y));
  }
  if (options.width) return factor(*options.width, size.x);
  return options.height ? factor(*options.height, size.y) : 1;
}

/// What is shown, in pixels. What isn't sewn has no say in where the rest goes.
std::optional<Box> visible_box(const SvgTree& tree, const ReadObjects& read) {
  if (!read.had_far_objects && read.unseen.empty() && read.openings.empty()) return tree.bounding_box();
  std::optional<Box> box = extent_of(read.objects);
  if (box) box = Box{box->min / units_per_pixel, box->max / units_per_pixel};
  return box;
}

std::string group_text(const XmlNode& root, const std::string& id, const Transform& transform,
                       const StyleGuard& guard, const std::string& content) {
  std::string text = "<g id=\"" + id + "\"" + namespace_attribute(root) + " transform=\"" +
                     exact_matrix_text(transform) + "\"";
  std::string style;
  guard.repeat_attributes(style, transform, 1);
  if (!style.empty()) text.append(" style=\"").append(style).append("\"");
  return text + ">" + content + "</g>\n";
}

/// The design's text with the group in it, its objects read again. Old ones come first, in the order they
/// had: what is placed may bring an order of its own. Gives the places of the new ones.
std::vector<std::size_t> insert_group(Document& document, const std::string& group) {
  ObjectPlaces known = object_places(document.objects);
  replace_source(document, apply_text_edits(document.source,
                                            {last_child_insertion(document.tree->xml().root(), group)}));
  restore_order(document.objects, known);
  std::vector<std::size_t> places;
  for (std::size_t i = 0; i < document.objects.size(); ++i) {
    if (!known.contains(document.objects[i].uid)) places.push_back(i);
  }
  return places;
}

/// The next number that stands behind neither "qm-added-" nor "qm-paint-" in the text.
std::string new_group_number(const Document& document) {
  std::uint64_t number = document.id_counter;
  std::string text;
  do {
    text = std::to_string(++number);
  } while (document.source.find("qm-added-" + text) != std::string::npos ||
           document.source.find("qm-paint-" + text + "-") != std::string::npos);
  return text;
}

}  // namespace

std::vector<std::size_t> add_svg(Document& document, ByteView bytes, const AddOptions& options) {
  sync_source(document);
  std::shared_ptr<const SvgTree> added =
      with_context("parsing the added SVG", [&] { return parse_svg_tree(bytes); });
  ReadObjects read = objects_from_tree(*added);
  settle_looks(*added, shown_page(*added), {}, read);
  std::optional<Box> box = visible_box(*added, read);
  if (!box || !(box->max.x > box->min.x || box->max.y > box->min.y)) {
    throw Error("the added SVG has nothing visible in it");
  }
  std::optional<Transform> to_root = root_transform(document).inverse();
  if (!to_root) throw Error("document root transform isn't invertible");

  // From the added drawing's pixels to the document's, and from the frame that it has as a design of its own
  // to that of the document.
  double scale = scale_to_fit(box->max - box->min, options);
  std::optional<Box> extent = extent_of(read.objects);
  Point middle = extent ? design_middle(*extent) : Point{};
  Point target = (document.center + options.offset * 10) / units_per_pixel;
  Point shift = target - scale * (box->min + box->max) / 2;
  Point moved = scale * middle + shift * units_per_pixel - document.center;
  if (options.keeps_grid) {
    shift += (whole_units(moved) - moved) / units_per_pixel;
    moved = whole_units(moved);
  }
  Transform placement{scale, 0, 0, scale, shift.x, shift.y};

  std::string number = new_group_number(document);
  document.id_counter = *parse_whole<std::uint64_t>(number);
  StyleGuard guard(document.tree->xml());
  Content content =
      unwrapped(svg_text(*added, {"qm-paint-" + number + "-", guard, openings_in_pixels(read.openings)}));
  std::string group = group_text(document.tree->xml().root(), "qm-added-" + number,
                                 *to_root * placement * content.transform, guard, content.text);
  group = ensure_unique_ids(group, document.id_counter, &document.tree->xml());
  bring_pictures(document, added->xml(), group);

  std::vector<std::size_t> places = insert_group(document, group);
  // Unless a note tells why nothing came, such as style rules that hide everything.
  bool is_told = !document.notes.empty() || !document.unseen.empty();
  if (places.empty() && !read.objects.empty() && !is_told)
    throw Error("the page of the drawing that it is placed in has no size");
  move_with_frame(document, places, read.objects, {scale, 0, 0, scale, moved.x, moved.y});
  // Such text isn't copied, so reading the document gave no note of it.
  if (shows_flowed_text(*added)) document.notes.emplace_back(flowed_text_note);
  document.differences = std::move(read.differences);
  note_ignored_looks(*added, read.objects, {}, document.differences);
  note_illustrators_page(*added, as_text(bytes), document.differences);
  note_overrun_paths(*added, document.differences);
  return places;
}

}  // namespace purnel
