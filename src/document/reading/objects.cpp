#include "document/reading/objects.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <unordered_map>
#include <utility>

#include "document/reading/dots.h"
#include "document/reading/flatten.h"
#include "document/reading/inheritance.h"
#include "document/reading/page.h"
#include "document/reading/text_objects.h"
#include "geom/box.h"
#include "geom/transform_measures.h"

namespace purnel {

namespace {

/// Some programs write 3e-17 for no line at all.
constexpr double thinnest_stroke = 1e-6;

class ObjectList {
 public:
  /// Most paths give one object.
  ObjectList(const SvgTree& tree, std::size_t paths) : tree_(tree) { objects_.reserve(paths); }

  void path_objects(const DrawnPath& drawn) {
    const SvgNode& path = *drawn.node;
    if (!path.visible) return;
    bool has_caps = path.stroke && path.stroke->cap != LineCap::Butt;
    std::vector<LinePath> lines = flatten_path(path.commands, path.transform, has_caps);
    if (lines.empty()) return;
    WalkContext own = apply_object_settings(*drawn.around, path.id);
    bool filled = path.fill && path.fill->opacity > 0 && add_fill(drawn, own, lines);
    if (!path.stroke || !(path.stroke->opacity > 0)) return;
    double width = width_on_page(*path.stroke, path.transform);
    if (width < thinnest_stroke) return;
    if (has_caps) {
      for (LinePath& line : lines) line.dot = dot_of(line, width, path.stroke->cap, path.transform);
    }

    DesignObject object;
    object.part = ElementPart::Stroke;
    object.has_fill = filled;
    object.params = stroke_settings(*drawn.around, own, filled);
    object.outline.kind = ObjectOutline::Kind::Lines;
    object.outline.width = object.params.width ? 10 * *object.params.width : width;
    object.outline.lines = std::move(lines);
    const SvgStroke& pen = *path.stroke;
    for (LinePath& line : object.outline.lines) line.marks = {pen.cap, pen.cap, pen.join, pen.miter_limit};
    object.satin_by_width = is_satin_by_width(object.params.kind, object.outline.width);
    bool is_asked = object.params.kind.has_value();
    object.params.kind = line_kind(object.params.kind, object.outline.width);
    if (!is_asked) object.unasked_kind = object.params.kind;
    bool sewn = push_object(std::move(object), drawn, own, path.stroke->paint.colour);
    if (sewn && filled && path.stroke->behind_fill) swap_last_two();
  }

  void text_objects(const DrawnPath& drawn) {
    WalkContext own = apply_object_settings(*drawn.around, drawn.node->id);
    std::optional<DesignObject> object = texts_.read(*drawn.node, fill_settings(own));
    if (object) push_object(std::move(*object), drawn, own, object->svg_rgb);
  }

  ReadObjects take() {
    take_dots_off_strokes(objects_);
    return {std::move(objects_), texts_.notes()};
  }

 private:
  bool add_fill(const DrawnPath& drawn, const WalkContext& own, const std::vector<LinePath>& lines) {
    DesignObject object;
    for (const LinePath& line : lines) {
      if (line.points.size() > 2) object.outline.rings.push_back(line.points);
    }
    if (object.outline.rings.empty()) return false;
    object.outline.fill_rule = drawn.node->fill->rule;
    object.params = fill_settings(own);
    return push_object(std::move(object), drawn, own, drawn.node->fill->paint.colour);
  }

  bool push_object(DesignObject&& object, const DrawnPath& drawn, const WalkContext& own, Rgb colour) {
    const SvgNode& node = *drawn.node;
    if (object.params.kind == StitchKind::Skip && node.id.empty()) return false;
    object.id = node.id;
    object.name = own.name;
    if (object.part == ElementPart::Fill && !own.fill.kind) object.unasked_kind = object.params.kind;
    object.groups = own.groups;
    object.origin = Point{node.transform.e, node.transform.f} * units_per_pixel;
    object.copy = copies_[{object.id, object.part}]++;
    object.svg_rgb = colour;
    object.thread_rgb = object.params.thread.value_or(object.svg_rgb);
    object.source = {node.element, static_cast<std::uint32_t>(&node - &tree_.root()),
                     static_cast<std::uint32_t>(objects_.size()), turn_of(node), drawn.around};
    objects_.push_back(std::move(object));
    return true;
  }

  void swap_last_two() {
    DesignObject &first = objects_.end()[-2], &second = objects_.back();
    std::swap(first, second);
    std::swap(first.source.place, second.source.place);
  }

  std::optional<Transform> turn_of(const SvgNode& node) {
    auto [first, is_new] = first_frames_.try_emplace(node.element, node.transform);
    if (is_new) return std::nullopt;
    std::optional<Transform> back = first->second.inverse();
    if (!back) return std::nullopt;
    Transform turn = node.transform * *back;
    turn.e = turn.f = 0;
    constexpr double noise = 1e-9;
    bool only_moved = std::abs(turn.a - 1) < noise && std::abs(turn.b) < noise && std::abs(turn.c) < noise &&
                      std::abs(turn.d - 1) < noise;
    return only_moved ? std::nullopt : std::optional(turn);
  }

  const SvgTree& tree_;
  std::unordered_map<std::uint32_t, Transform> first_frames_;  // by element
  std::map<std::pair<std::string, ElementPart>, std::uint32_t> copies_;
  TextObjects texts_;
  std::vector<DesignObject> objects_;
};

/// Those that tell how far an outline reaches.
template <class Visit>
void visit_points(const ObjectOutline& outline, Visit visit) {
  for (const Ring& ring : outline.shown_rings()) std::for_each(ring.begin(), ring.end(), visit);
  if (!outline.shown_rings().empty()) return;
  for (const LinePath& line : outline.lines) std::for_each(line.points.begin(), line.points.end(), visit);
}

bool reaches_out(const DesignObject& object, Point middle) {
  bool inside = true;
  visit_points(object.outline, [&](Point p) {
    inside =
        inside && std::abs(p.x - middle.x) <= farthest_place && std::abs(p.y - middle.y) <= farthest_place;
  });
  return !inside;
}

/// Some drawings have a stray point 40 m away. It would carry off the design's middle, and no machine
/// could go there.
std::optional<std::string> drop_far_objects(std::vector<DesignObject>& objects, Point middle) {
  auto is_near = [middle](const DesignObject& object) { return !reaches_out(object, middle); };
  if (std::all_of(objects.begin(), objects.end(), is_near)) return std::nullopt;
  auto far = std::stable_partition(objects.begin(), objects.end(), is_near);
  std::size_t count = static_cast<std::size_t>(objects.end() - far);
  std::string note = far->id.empty() ? std::string("An object") : far->id;
  if (count > 1) note += " and " + std::to_string(count - 1) + " more";
  note += count == 1 ? " lies" : " lie";
  note += " more than 10 m from the middle of the page; ";
  note += count == 1 ? "it's left out." : "they're left out.";
  objects.erase(far, objects.end());
  return note;
}

}  // namespace

std::optional<StitchKind> named_kind(const DesignObject& object) {
  return object.params.kind == object.unasked_kind ? std::nullopt : object.params.kind;
}

double width_on_page(const SvgStroke& stroke, const Transform& transform) {
  return stroke.width * mean_scale(transform) * units_per_pixel;
}

ReadObjects objects_from_tree(const SvgTree& tree) {
  std::vector<DrawnPath> paths = drawn_paths(tree);
  ObjectList list(tree, paths.size());
  for (const DrawnPath& path : paths) {
    if (path.node->kind == SvgNode::Kind::Text) {
      list.text_objects(path);
    } else {
      list.path_objects(path);
    }
  }
  ReadObjects read = list.take();
  if (shows_flowed_text(tree)) read.notes.emplace_back(flowed_text_note);
  if (std::optional<std::string> note = drop_far_objects(read.objects, page_middle(tree))) {
    read.notes.push_back(std::move(*note));
    read.had_far_objects = true;
  }
  return read;
}

Box outline_box(const DesignObject& object, const Transform& transform) {
  Polyline points;
  visit_points(object.outline, [&](Point point) { points.push_back(transform(point)); });
  return box_around(points);
}

Point outline_middle(const DesignObject& object, const Transform& transform) {
  Box box = outline_box(object, transform);
  return is_empty(box) ? Point{} : (box.min + box.max) / 2;
}

std::optional<Box> extent_of(const std::vector<DesignObject>& objects) {
  Box box = empty_box;
  for (const DesignObject& object : objects) box = box_around(box, outline_box(object));
  if (!(box.min.x <= box.max.x && box.min.y <= box.max.y)) return std::nullopt;
  return box;
}

Point design_middle(const Box& extent) {
  return whole_units(extent.min + (extent.max - extent.min) / 2);
}

}  // namespace purnel
