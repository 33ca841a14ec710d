/*
 * Writes a finished tree out as the text of an SVG file. The nodes go into one buffer, while the
 * gradients, clip paths and text paths that they name go into a second one under generated ids;
 * patterns are only queued, and are written once the drawing is done. At the end the head, the
 * definitions and the drawing are put together. Node transforms lead straight to pixels, so each
 * is written relative to the frame of the group around it.
 */
#include "svg/writer.h"

#include <array>
#include <deque>
#include <map>
#include <unordered_map>
#include <utility>
#include <vector>

#include "base/numbers.h"
#include "base/text/unicode.h"
#include "svg/bounds.h"
#include "svg/style/element_ids.h"
#include "svg/style/text_style_text.h"
#include "svg/style/transform_list.h"
#include "svg/text.h"

namespace purnel {

namespace {

constexpr int decimals = 8;
constexpr std::size_t indent = 4;

// How many nodes all patterns may have together, where each counts as a hundred more. Those beyond are
// painted black.
constexpr std::size_t most_pattern_nodes = 200'000;

// A text counts as its characters and this much more: fonts are chosen anew for each pattern.
constexpr std::size_t nodes_for_a_text = 10'000;

std::string exact_text(double value) {
  std::string text;
  push_number(text, value, decimals);
  return text;
}

void push_attribute(std::string& text, std::string_view name, std::string_view value) {
  text.append(" ").append(name).append("=\"").append(xml_escape(value)).append("\"");
}

void push_matrix(std::string& text, std::string_view name, const Transform& t) {
  std::string value =
      write_matrix(t, [](std::string& out, double number) { push_number(out, number, decimals); });
  // Compared as text, so a matrix that differs from the identity by less than the written decimals
  // is left out too.
  if (value != "matrix(1 0 0 1 0 0)") push_attribute(text, name, value);
}

void push_list(std::string& text, std::string_view name, const std::vector<double>& numbers) {
  std::string list;
  for (double number : numbers) list += (list.empty() ? "" : " ") + exact_text(number);
  if (!list.empty()) push_attribute(text, name, list);
}

void push_positions(std::string& text, const TextElement& element) {
  push_list(text, "x", element.x);
  push_list(text, "y", element.y);
  push_list(text, "dx", element.dx);
  push_list(text, "dy", element.dy);
  push_list(text, "rotate", element.rotate);
  if (element.text_length) push_attribute(text, "textLength", exact_text(*element.text_length));
  if (element.stretches_glyphs) push_attribute(text, "lengthAdjust", "spacingAndGlyphs");
}

std::string_view tag_name(const SvgText& text, std::size_t element) {
  if (element == 0) return "text";
  return text.elements[element].on_path ? "textPath" : "tspan";
}

// Good for one call of write(), since buffers, counters and id maps are never reset. The tree and
// the settings are held by reference and must outlive it.
class SvgWriter {
 public:
  SvgWriter(const SvgTree& tree, const SvgWriting& how)
      : tree_(tree), how_(how), ids_(tree.xml()), aside_(set_aside_nodes(tree.xml())) {}

  std::string write() {
    const SvgNode& root = tree_.root();
    // The root gets a group of its own only when that group would carry something: a transform, an
    // opacity or an opening, which is listed under index 0.
    if (root.transform != Transform{} || root.opacity != 1 || how_.openings.contains(0)) {
      write_nodes(tree_, {0}, Place::Drawing);
    } else {
      write_nodes(tree_, root.children, Place::Drawing);
    }
    // Taken out first, because define_pattern writes the nodes of each pattern through the same
    // buffer.
    std::string drawing = std::move(body_);
    // Patterns may be painted with patterns, which then join the end of the list.
    for (std::size_t i = 0; i < patterns_.size(); ++i) define_pattern(patterns_[i]);

    std::string text = "<svg";
    push_attribute(text, "width", short_number_text(tree_.page_size().x));
    push_attribute(text, "height", short_number_text(tree_.page_size().y));
    text += " xmlns=\"http://www.w3.org/2000/svg\">\n";
    if (!definitions_.empty()) text += "    <defs>\n" + definitions_ + "    </defs>\n";
    return text + drawing + "</svg>\n";
  }

 private:
  /// In definitions nobody looks for ids and stitches.
  enum class Place { Drawing, Definition };

  struct OpenGroup {
    const SvgNode* group;
    std::size_t next;
    Transform frame;  // what the groups written so far come to
  };

  // The element is the one that a paint names; the content may come from another one that it
  // refers to.
  struct Pattern {
    std::uint32_t element;
    std::string id;
    SvgTree content;
  };

  /// The list of open groups stands in for recursion.
  void write_nodes(const SvgTree& tree, const std::vector<std::uint32_t>& nodes, Place place) {
    std::vector<OpenGroup> open;
    // The drawing lies within `svg` alone, the content of a pattern within `svg`, `defs` and
    // `pattern`.
    std::size_t outer_depth = place == Place::Drawing ? 1 : 3;
    auto write = [&](const SvgNode& node, const Transform& around) {
      const SvgOpening* opening = opening_of(node, place);
      // Nothing of the node can show, so it is dropped with all that it holds.
      if (opening && opening->area.empty()) return;
      body_.append((outer_depth + open.size()) * indent, ' ');
      if (node.kind == SvgNode::Kind::Path) {
        write_path(node, around, place);
      } else if (node.kind == SvgNode::Kind::Text) {
        write_text(node, around, place);
      } else {
        open.push_back({&node, 0, start_group(node, around, place)});
      }
    };
    for (std::uint32_t first : nodes) {
      write(tree.node(first), Transform{});
      while (!open.empty()) {
        OpenGroup& group = open.back();
        if (group.next < group.group->children.size()) {
          const SvgNode& child = tree.node(group.group->children[group.next++]);
          // The frame is copied, since writing a child group can grow `open` and move the entry
          // that a reference would point into.
          write(child, Transform(group.frame));
        } else {
          // Taken off before the indent is worked out, so that the closing tag stands as deep as
          // the opening one.
          open.pop_back();
          body_.append((outer_depth + open.size()) * indent, ' ').append("</g>\n");
        }
      }
    }
  }

  /// Whether the group takes no id, and no place among the groups of objects, in its own file.
  bool is_wrapper(const SvgNode& group) const {
    return group.id.empty() && (tree_.xml().node(group.element).name != "g" || aside_[group.element]);
  }

  // The counter only goes up, so two wrappers never share an id, and numbers that a drawn node
  // already uses are passed over: with `qm-drawing-1` taken, the first wrapper becomes
  // `qm-drawing-2`.
  std::string next_wrapper_id() {
    std::string id;
    do {
      id = "qm-drawing-" + std::to_string(++last_wrapper_);
    } while (tree_.find(id) != nullptr);
    return id;
  }

  /// What the program keeps on an element besides its look.
  void push_identity(const SvgNode& node, Place place) {
    if (node.id.empty() || place == Place::Definition) return;
    push_attribute(body_, "id", node.id);
    const XmlNode& element = tree_.xml().node(node.element);
    if (std::string name = typed_name(element); !name.empty()) push_attribute(body_, "data-name", name);
    for (const XmlAttribute& attribute : element.attributes) {
      bool ours = attribute.name.starts_with("data-purnel-") || attribute.name.starts_with("data-qm-");
      if (ours || attribute.name == "groupmode") push_attribute(body_, attribute.name, attribute.value);
    }
  }

  /// The frame in which the group's content is to be written.
  Transform start_group(const SvgNode& node, const Transform& around, Place place) {
    body_ += "<g";
    push_identity(node, place);
    if (place == Place::Drawing && is_wrapper(node)) push_attribute(body_, "id", next_wrapper_id());
    // A group that flattens everything has no frame of its own to write in.
    bool usable = node.transform.inverse().has_value();
    // Without an inverse the children could not be written relative to this group. It then gets no
    // transform, and they are written relative to the frame around it; as their own transforms
    // lead to pixels, they still end up in the right place.
    push_look(node, usable ? relative(node.transform, around) : Transform{}, {}, place);
    body_ += ">\n";
    return usable ? node.transform : around;
  }

  static Transform relative(const Transform& transform, const Transform& around) {
    // Both lead to pixels, so the step between them is the inverse of the outer one times the
    // inner: a node scaled by 6 in a group scaled by 2 is written with 3. Equal frames are caught
    // first, so that inverting leaves no rounding errors behind.
    return transform == around ? Transform{} : around.inverse().value_or(Transform{}) * transform;
  }

  const SvgOpening* opening_of(const SvgNode& node, Place place) const {
    if (place == Place::Definition || how_.openings.empty()) return nullptr;
    // The index is the node's distance from the root in memory, which means something only for
    // nodes stored in `tree_`. Nodes of pattern contents, or made on the spot, must therefore come
    // with Place::Definition, which returns before this.
    auto found = how_.openings.find(static_cast<std::uint32_t>(&node - &tree_.root()));
    return found == how_.openings.end() ? nullptr : &found->second;
  }

  void push_look(const SvgNode& node, const Transform& transform, std::string style, Place place) {
    push_matrix(body_, "transform", transform);
    const SvgOpening* opening = opening_of(node, place);
    // A node of 0.5 seen through an opening of 0.5 is written with 0.25.
    double opacity = node.opacity * (opening ? opening->opacity : 1);
    if (opacity != 1) push_attribute(body_, "opacity", short_number_text(opacity));
    std::string clip_path = "none", filter = "none";
    if (node.blur > 0) {
      filter = "blur(" + exact_text(node.blur) + "px)";
      push_attribute(body_, "filter", filter);
    }
    if (opening) {
      clip_path = "url(#" + define_clip_path(opening->area, node.transform) + ")";
      push_attribute(body_, "clip-path", clip_path);
    }
    // Gets the same values that went into the attributes, with `none` where no filter or clip path
    // was written, so that the two cannot disagree. A change to an attribute above has to reach
    // this call as well.
    how_.guard.repeat_attributes(style, transform, opacity, clip_path, filter);
    if (!style.empty()) push_attribute(body_, "style", style);
  }

  // May add gradients to the definitions and queue patterns, as it asks for the text of each
  // paint. A missing fill or stroke is passed on as `none`: SVG fills with black by default, and a
  // `tspan` would take over the paint of the text around it.
  std::string paint_style(const std::optional<SvgFill>& fill, const std::optional<SvgStroke>& stroke,
                          bool visible) {
    std::string style;
    const StyleGuard& guard = how_.guard;
    guard.declare(style, "fill", fill ? paint_text(fill->paint) : "none");
    if (fill) {
      guard.declare(style, "fill-opacity", short_number_text(fill->opacity));
      guard.declare(style, "fill-rule", fill->rule == FillRule::EvenOdd ? "evenodd" : "nonzero");
    }
    guard.declare(style, "stroke", stroke ? paint_text(stroke->paint) : "none");
    if (stroke) {
      guard.declare(style, "stroke-opacity", short_number_text(stroke->opacity));
      guard.declare(style, "stroke-width", exact_text(stroke->width));
      // The names are found by the enum's number, so this table and that of the joins must keep
      // the order of the enums.
      guard.declare(style, "stroke-linecap", line_cap_names[static_cast<std::size_t>(stroke->cap)]);
      guard.declare(style, "stroke-linejoin", line_join_names[static_cast<std::size_t>(stroke->join)]);
      guard.declare(style, "stroke-miterlimit", short_number_text(stroke->miter_limit));
      guard.declare(style, "paint-order", stroke->behind_fill ? "stroke" : "normal");
    }
    guard.declare(style, "visibility", visible ? "visible" : "hidden");
    return style;
  }

  void write_path(const SvgNode& node, const Transform& around, Place place) {
    // Such a node is only the rectangle that a picture fills; it goes out as an `image` with the
    // bounds of that rectangle, not as a path.
    if (node.fill && node.fill->paint.kind == SvgPaint::Kind::Picture)
      return write_picture(node, relative(node.transform, around), place);
    body_ += "<path";
    push_identity(node, place);
    push_look(node, relative(node.transform, around), paint_style(node.fill, node.stroke, node.visible),
              place);
    push_attribute(body_, "d", write_path_data(node.commands, decimals));
    body_ += "/>\n";
  }

  void write_picture(const SvgNode& node, const Transform& transform, Place place) {
    body_ += "<image";
    push_look(node, transform, {}, place);
    // An `image` has no outline, so its place comes from the bounds of the path: corners at (10,
    // 20) and (110, 70) give a width of 100 and a height of 50.
    auto [corner, far] = path_bounds(node.commands).value_or(Box{});
    push_attribute(body_, "x", exact_text(corner.x));
    push_attribute(body_, "y", exact_text(corner.y));
    push_attribute(body_, "width", exact_text(far.x - corner.x));
    push_attribute(body_, "height", exact_text(far.y - corner.y));
    // The node does not keep these two, so they are read from the source element. The document of
    // `tree_` serves for pattern contents too, as content_of builds them from the same one.
    for (const XmlAttribute& attribute : tree_.xml().node(node.element).attributes) {
      if (attribute.name == "href" || attribute.name == "preserveAspectRatio")
        push_attribute(body_, attribute.name, attribute.value);
    }
    body_ += "/>\n";
  }

  /// On one line, for every blank in it counts.
  void write_text(const SvgNode& node, const Transform& around, Place place) {
    const SvgText& text = *node.text;
    // The first character not yet written. Every opening and closing tag first brings the text up
    // to its own place: with a text of 0 to 5 and a `tspan` of 2 to 4, two characters come before
    // the `tspan`, two within it and one after it.
    std::size_t written = 0;
    auto write_up_to = [&](std::size_t end) {
      std::string characters;
      for (; written < end; ++written) push_character(characters, text.characters.at(written));
      body_ += xml_escape(characters);
    };
    auto close = [&](std::size_t element) {
      write_up_to(text.elements[element].end);
      body_.append("</").append(tag_name(text, element)).append(">");
    };
    for (std::size_t i = 0; i < text.elements.size(); ++i) {
      write_up_to(text.elements[i].start);
      start_text_element(node, i, around, place);
      // The parent of the next element is the innermost one that must stay open; all from this one
      // up to there are closed. If 2 lies in 1, and 1 and 3 lie in 0, then 2 and 1 are closed
      // before 3 starts. After the last element only the text itself is left, for the call below
      // the loop.
      std::size_t stays_open = i + 1 < text.elements.size() ? text.elements[i + 1].parent : 0;
      for (std::size_t open = i; open != stays_open; open = text.elements[open].parent) close(open);
    }
    close(0);
    body_ += '\n';
  }

  void start_text_element(const SvgNode& node, std::size_t index, const Transform& around, Place place) {
    const TextElement& element = node.text->elements[index];
    body_.append("<").append(tag_name(*node.text, index));
    std::string style = paint_style(element.fill, element.stroke, element.visible);
    declare_text_style(style, element.style, how_.guard);
    if (index == 0) {
      push_identity(node, place);
      push_attribute(body_, "xml:space", "preserve");
      push_look(node, relative(node.transform, around), std::move(style), place);
    } else {
      // The transform, opacity and clip belong to the whole text and stand on its outermost
      // element, so a blank node leaves just the style here. Place::Definition keeps opening_of
      // from working out an index for that temporary node.
      push_look({}, {}, std::move(style), Place::Definition);
    }
    if (element.on_path) {
      push_attribute(body_, "href", "#" + text_path_id(element.on_path->path));
      push_attribute(body_, "startOffset", exact_text(element.on_path->start_offset));
    }
    push_positions(body_, element);
    body_ += '>';
  }

  const std::string& text_path_id(const std::shared_ptr<const TextPath>& path) {
    // Elements that share one path object share one definition. The id is filled in on the first
    // call, and the reference stays good because a map does not move its entries when it grows.
    auto [place, is_new] = text_path_ids_.try_emplace(path);
    if (!is_new) return place->second;
    place->second = next_paint_id();
    definitions_.append(2 * indent, ' ').append("<path");
    push_attribute(definitions_, "id", place->second);
    push_attribute(definitions_, "d", write_path_data(path->commands(), decimals));
    if (path->element() != XmlNode::none) {
      // A lettering that runs along a part of its guide keeps the whole guide here.
      const XmlAttribute* guide = XmlDocument::attribute(tree_.xml().node(path->element()), "data-qm-path");
      if (guide != nullptr) push_attribute(definitions_, guide->name, guide->value);
    }
    std::string style;
    how_.guard.repeat_attributes(style, {}, 1);
    if (!style.empty()) push_attribute(definitions_, "style", style);
    definitions_ += "/>\n";
    return place->second;
  }

  /// In the units of the node that it cuts.
  std::string define_clip_path(const Shape& opening, const Transform& frame) {
    Transform to_own = frame.inverse().value_or(Transform{});
    std::vector<PathCommand> commands;
    for (const Ring& ring : opening) {
      for (Point point : ring) commands.push_back({PathCommand::Kind::Line, to_own(point), {}, {}});
      // All points of the ring went in as lines; the first of them now becomes the move. With a
      // ring of four points and its close already there, the second ring of four brings the size
      // to 9, and 9 - 4 = 5 is its first point. A ring needs at least one point for this.
      commands[commands.size() - ring.size()].kind = PathCommand::Kind::Move;
      commands.push_back({PathCommand::Kind::Close, {}, {}, {}});
    }
    std::string id = next_paint_id();
    definitions_.append(2 * indent, ' ').append("<clipPath");
    push_attribute(definitions_, "id", id);
    definitions_ += "><path";
    push_attribute(definitions_, "d", write_path_data(commands, decimals));
    definitions_ += "/></clipPath>\n";
    return id;
  }

  std::string paint_text(const SvgPaint& paint) {
    const std::string* id = nullptr;
    if (paint.kind == SvgPaint::Kind::Gradient) id = &gradient_id(*paint.gradient);
    if (paint.kind == SvgPaint::Kind::Pattern) id = &pattern_id(paint.server);
    // A pattern without an id, because it shows nothing or came after the limit was reached, falls
    // back to the plain colour, as does a picture.
    return id == nullptr || id->empty() ? hex_text(paint.colour) : "url(#" + *id + ")";
  }

  // Gradients, patterns, clip paths and text paths all draw from this one counter, so their ids
  // cannot clash with each other.
  std::string next_paint_id() { return how_.paint_prefix + std::to_string(++last_paint_); }

  const std::string& gradient_id(const SvgGradient& gradient) {
    // The address serves as the key, which works only while no gradient that was written is freed:
    // the tree owns some, and the contents kept in `patterns_` own the others. Patterns must
    // therefore stay in the queue after they are written.
    auto [place, is_new] = gradient_ids_.try_emplace(&gradient);
    if (is_new) {
      place->second = next_paint_id();
      define_gradient(gradient, place->second);
    }
    return place->second;
  }

  /// Empty for a pattern that shows nothing.
  const std::string& pattern_id(std::uint32_t element) {
    // The empty id is entered before anything is decided, so a pattern that is turned down is
    // remembered and not built again for the next shape.
    auto [place, is_new] = pattern_ids_.try_emplace(element);
    // Looked at before the content is built, so the last pattern let in may go past the limit: at
    // 199,999 one more is still taken whole.
    if (is_new && pattern_nodes_ < most_pattern_nodes) {
      std::uint32_t holder = element;
      // A pattern without children takes those of the nearest one that it refers to. If none in
      // the chain has any, the last one is used.
      for (const XmlNode* node : ids_.reference_chain(element)) {
        holder = static_cast<std::uint32_t>(node - tree_.xml().nodes().data());
        if (node->first_child != XmlNode::none) break;
      }
      SvgTree content = tree_.content_of(holder);
      // Counted even if the pattern turns out to show nothing, since the work of building it is
      // already done.
      pattern_nodes_ += content.nodes().size() + 100;
      for (const SvgNode& node : content.nodes()) {
        if (node.text) pattern_nodes_ += node.text->characters.size() + nodes_for_a_text;
      }
      if (content.bounding_box()) {
        place->second = next_paint_id();
        // Only queued here, as body_ is still in use by the nodes being written; write() defines
        // it later.
        patterns_.push_back({element, place->second, std::move(content)});
      }
    }
    return place->second;
  }

  void define_pattern(const Pattern& pattern) {
    // The nodes come before the pattern's own tag is opened, because their gradients, clip paths
    // and text paths are added to `definitions_` on the way. Opened earlier, the tag would have
    // those in the middle of it.
    write_nodes(pattern.content, pattern.content.root().children, Place::Definition);
    definitions_.append(2 * indent, ' ').append("<pattern");
    push_attribute(definitions_, "id", pattern.id);
    std::vector<const XmlNode*> chain = ids_.reference_chain(pattern.element);
    // Looked up along the whole chain, since the written pattern refers to no other and has to
    // carry what it takes from them. The chain starts at the painted element, not at the one that
    // gave the content.
    for (std::string_view name : {"x", "y", "width", "height", "patternUnits", "patternContentUnits",
                                  "patternTransform", "viewBox", "preserveAspectRatio"}) {
      const XmlAttribute* attribute = inherited_attribute(chain, name);
      if (attribute != nullptr) push_attribute(definitions_, name, attribute->value);
    }
    // Emptying the buffer here keeps these nodes out of the next pattern.
    definitions_ += ">\n" + std::exchange(body_, {});
    definitions_.append(2 * indent, ' ').append("</pattern>\n");
  }

  void define_gradient(const SvgGradient& gradient, std::string_view id) {
    std::string_view name = gradient.radial ? "radialGradient" : "linearGradient";
    definitions_.append(2 * indent, ' ').append("<").append(name);
    push_attribute(definitions_, "id", id);
    push_attribute(definitions_, "gradientUnits",
                   gradient.in_box_units ? "objectBoundingBox" : "userSpaceOnUse");
    push_matrix(definitions_, "gradientTransform", gradient.transform);
    Point from = gradient.from;
    Point to = gradient.to;
    std::vector<std::pair<std::string_view, double>> numbers = {
        {"x1", from.x}, {"y1", from.y}, {"x2", to.x}, {"y2", to.y}};
    if (gradient.radial) {
      // The outer circle comes from `to` and the focal one from `from`, the reverse of what the
      // order in a linear gradient suggests.
      numbers = {{"cx", to.x},   {"cy", to.y},   {"r", gradient.to_radius},
                 {"fx", from.x}, {"fy", from.y}, {"fr", gradient.from_radius}};
    }
    for (const auto& [attribute, number] : numbers)
      push_attribute(definitions_, attribute, exact_text(number));
    // In the order of SvgGradient::Spread, whose number picks the name.
    constexpr std::array<std::string_view, 3> spreads = {"pad", "reflect", "repeat"};
    push_attribute(definitions_, "spreadMethod", spreads[static_cast<std::size_t>(gradient.spread)]);
    definitions_ += ">\n";
    for (const GradientStop& stop : gradient.stops) {
      definitions_.append(3 * indent, ' ').append("<stop");
      push_attribute(definitions_, "offset", exact_text(stop.offset));
      std::string style;
      how_.guard.declare(style, "stop-color", hex_text(stop.colour));
      how_.guard.declare(style, "stop-opacity", short_number_text(stop.opacity));
      push_attribute(definitions_, "style", style);
      definitions_ += "/>\n";
    }
    definitions_.append(2 * indent, ' ').append("</").append(name).append(">\n");
  }

  const SvgTree& tree_;
  const SvgWriting& how_;
  ElementIds ids_;
  std::vector<bool> aside_;
  // Finished definitions one after another. Whoever adds one must not call anything that may
  // define another before its tag is closed.
  std::string definitions_;
  // Holds the nodes of the drawing, and after that those of one pattern at a time.
  std::string body_;
  int last_paint_ = 0;
  int last_wrapper_ = 0;
  std::unordered_map<const SvgGradient*, std::string> gradient_ids_;
  std::unordered_map<std::uint32_t, std::string> pattern_ids_;
  std::map<std::shared_ptr<const TextPath>, std::string> text_path_ids_;
  // A deque, because define_pattern holds a reference to one entry while the paints in it may add
  // more; growing at the end leaves such references valid, which a vector would not.
  std::deque<Pattern> patterns_;
  std::size_t pattern_nodes_ = 0;
};

}  // namespace

std::string write_path_data(const std::vector<PathCommand>& commands, int most_decimals) {
  std::string data;
  auto push_point = [&](Point point) {
    push_number(data, point.x, most_decimals);
    data += ' ';
    push_number(data, point.y, most_decimals);
  };
  for (const PathCommand& command : commands) {
    if (!data.empty()) data += ' ';
    // The letters follow the order of PathCommand::Kind. A move to (1, 2), a line to (3, 4) and a
    // close give `M1 2 L3 4 Z`.
    data += "MLQCZ"[static_cast<std::size_t>(command.kind)];
    if (command.kind == PathCommand::Kind::Close) continue;
    bool cubic = command.kind == PathCommand::Kind::Cubic;
    // A quadratic curve has only the first handle, a cubic one both, and the end point comes last,
    // as path data wants it.
    if (cubic || command.kind == PathCommand::Kind::Quadratic) {
      push_point(command.c1);
      data += ' ';
    }
    if (cubic) {
      push_point(command.c2);
      data += ' ';
    }
    push_point(command.to);
  }
  return data;
}

std::string svg_text(const SvgTree& tree, const SvgWriting& how) {
  return SvgWriter(tree, how).write();
}

}  // namespace purnel
