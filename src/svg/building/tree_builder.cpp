#include "svg/building/tree_builder.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string_view>
#include <utility>

#include "base/error.h"
#include "base/unicode.h"
#include "svg/bounds.h"
#include "svg/building/shape_paths.h"
#include "svg/style/css_selector.h"
#include "svg/style/transform_list.h"

namespace purnel {

namespace {

// What `use` may copy all in all. A field of grass has some thousand blades.
constexpr std::size_t most_copied_nodes = 200'000;
constexpr std::size_t most_copied_bytes = 100'000'000;
constexpr std::size_t most_copied_commands = 10'000'000;

// Drawing programs leave widths like 3e-17 behind where somebody took a line away.
constexpr double thinnest_stroke = 1e-6;

enum class Role { Nothing, Group, Viewport, Use, Shape };

Role role_of(std::string_view name) {
  constexpr std::array<std::pair<std::string_view, Role>, 13> roles = {{{"path", Role::Shape},
                                                                        {"g", Role::Group},
                                                                        {"rect", Role::Shape},
                                                                        {"circle", Role::Shape},
                                                                        {"ellipse", Role::Shape},
                                                                        {"line", Role::Shape},
                                                                        {"polygon", Role::Shape},
                                                                        {"polyline", Role::Shape},
                                                                        {"use", Role::Use},
                                                                        {"svg", Role::Viewport},
                                                                        {"symbol", Role::Viewport},
                                                                        {"a", Role::Group},
                                                                        {"switch", Role::Group}}};
  for (const auto& [each, role] : roles) {
    if (each == name) return role;
  }
  return Role::Nothing;
}

/// Whether an element's own conditions let it be drawn. The reader speaks English everywhere: a drawing must
/// not sew differently on another machine. Extensions it has none.
bool conditions_hold(const XmlNode& node) {
  const XmlAttribute* extensions = plain_attribute(node, "requiredExtensions");
  if (extensions != nullptr && !trim(extensions->value).empty()) return false;
  const XmlAttribute* languages = plain_attribute(node, "systemLanguage");
  if (languages == nullptr) return true;
  std::vector<std::string_view> pieces = split(languages->value, ',');
  return std::any_of(pieces.begin(), pieces.end(), [](std::string_view piece) {
    std::string language = ascii_lower(trim(piece));
    return language == "en" || language.starts_with("en-");
  });
}

Transform shift(double x, double y) {
  return {1, 0, 0, 1, x, y};
}

/// The transform that an element asks for itself. `frame` is for lengths in what it is drawn in.
Transform own_transform(const XmlNode& node, const Style& style, const LengthFrame& frame) {
  const XmlAttribute* attribute = plain_attribute(node, "transform");
  if (attribute == nullptr && !style.transform) return {};
  Transform transform =
      style.transform ? *style.transform : parse_transform_list(attribute->value).value_or(Transform{});
  const TransformOrigin& origin = style.transform_origin;
  if (origin.x.value == 0 && origin.y.value == 0 && !origin.in_own_box) return transform;
  Point around{frame.x(origin.x), frame.y(origin.y)};
  if (origin.in_own_box) {
    std::optional<Box> box = path_bounds(shape_commands(node, frame));
    if (!box) return transform;
    LengthFrame inside{{box->max.x - box->min.x, box->max.y - box->min.y}, frame.font_size};
    around = box->min + Point{inside.x(origin.x), inside.y(origin.y)};
  }
  return shift(around.x, around.y) * transform * shift(-around.x, -around.y);
}

bool is_finite(const Transform& t) {
  return is_finite(Point{t.a, t.b}) && is_finite(Point{t.c, t.d}) && is_finite(Point{t.e, t.f});
}

bool is_finite(const PathCommand& command) {
  return is_finite(command.to) && is_finite(command.c1) && is_finite(command.c2);
}

/// Whether the box around a shape is more than a line.
bool has_area(const std::vector<PathCommand>& commands) {
  std::optional<Box> box = path_bounds(commands);
  return box && box->max.x > box->min.x && box->max.y > box->min.y;
}

}  // namespace

SvgTreeBuilder::SvgTreeBuilder(std::shared_ptr<const XmlDocument> xml)
    : xml_(std::move(xml)), ids_(*xml_), styles_(*xml_, ids_), paints_(*xml_, ids_, styles_) {
  tree_.xml_ = xml_;
  is_open_.resize(xml_->nodes().size());
}

SvgTree SvgTreeBuilder::build() {
  const XmlNode& root = xml_->root();
  if (root.name != "svg") throw Error("the file holds no SVG drawing");
  Size page = page_size(root);
  std::optional<Viewport> viewport = fit_view_box(root, page);
  Surroundings own;
  own.style = styles_.style_of(0, Style{});
  if (viewport) {
    own.frame = own_transform(root, own.style, {page, own.style.font_size}) * viewport->transform;
    own.viewport = viewport->size;
    tree_.page_size_ = {page.width, page.height};
  }
  bool shows = viewport && own.style.displayed && own.style.opacity > 0;
  draw_all(0, shows ? root.first_child : XmlNode::none, own);
  return std::move(tree_);
}

SvgTree SvgTreeBuilder::build_content(std::uint32_t element) {
  Surroundings inside;
  inside.style = styles_.style_in_place(element);
  inside.style.opacity = 1;
  Size page = page_size(xml_->root());
  inside.viewport = fit_view_box(xml_->root(), page).value_or(Viewport{{}, page}).size;
  draw_all(element, xml_->node(element).first_child, inside);
  return std::move(tree_);
}

void SvgTreeBuilder::draw_all(std::uint32_t element, std::uint32_t first, const Surroundings& inside) {
  add_node(SvgNode::Kind::Group, element, inside, false);
  open(element, first, false, inside);
  while (!open_.empty()) {
    OpenGroup& group = open_.back();
    std::uint32_t next = group.next;
    if (next == XmlNode::none) {
      is_open_[group.element] = false;
      open_.pop_back();
    } else {
      group.next = group.just_one ? XmlNode::none : xml_->node(next).next_sibling;
      draw(next);
    }
  }
}

bool SvgTreeBuilder::is_svg(const XmlNode& node) const {
  std::string_view space = node.namespace_uri;
  return space.empty() || space == xml_->root().namespace_uri || space == "http://www.w3.org/2000/svg";
}

void SvgTreeBuilder::draw(std::uint32_t element) {
  const XmlNode& node = xml_->node(element);
  Role role = role_of(node.name);
  if (role == Role::Nothing || !is_svg(node)) return;
  const OpenGroup& group = open_.back();
  if (group.copied) count_copy(node);
  if (!conditions_hold(node)) return;

  Surroundings own = group.inside;
  own.style = styles_.style_of(element, group.inside.style);
  if (!own.style.displayed || !(own.style.opacity > 0)) return;
  own.frame = own.frame * own_transform(node, own.style, {own.viewport, own.style.font_size});
  if (!is_finite(own.frame)) return;
  if (role == Role::Group) draw_group(element, own);
  if (role == Role::Viewport) draw_viewport(element, own);
  if (role == Role::Use) draw_use(element, own);
  if (role == Role::Shape) draw_shape(element, own);
}

void SvgTreeBuilder::count_copy(const XmlNode& node) {
  ++copied_nodes_;
  copied_bytes_ += node.start_tag.end - node.start_tag.start;
  if (copied_nodes_ > most_copied_nodes || copied_bytes_ > most_copied_bytes ||
      copied_commands_ > most_copied_commands) {
    throw Error("its `use` elements multiply the drawing too often");
  }
}

SvgNode& SvgTreeBuilder::add_node(SvgNode::Kind kind, std::uint32_t element, const Surroundings& own,
                                  bool keeps_id) {
  auto index = static_cast<std::uint32_t>(tree_.nodes_.size());
  SvgNode& node = tree_.nodes_.emplace_back();
  node.kind = kind;
  node.element = element;
  node.transform = own.frame;
  node.opacity = own.style.opacity;
  const XmlAttribute* id = keeps_id ? plain_attribute(xml_->node(element), "id") : nullptr;
  if (id != nullptr && !id->value.empty()) {
    node.id = id->value;
    tree_.nodes_by_id_.emplace(id->value, index);
  }
  if (!open_.empty()) tree_.nodes_[open_.back().node].children.push_back(index);
  return node;
}

void SvgTreeBuilder::open(std::uint32_t element, std::uint32_t first, bool just_one,
                          const Surroundings& inside) {
  if (open_.size() == XmlDocument::deepest)
    throw Error("the drawing's groups are nested more than 1,000 deep");
  bool copied = !open_.empty() && (open_.back().copied || xml_->node(element).name == "use");
  auto node = static_cast<std::uint32_t>(tree_.nodes_.size() - 1);
  tree_.frames_.emplace(element, inside.frame);
  is_open_[element] = true;
  open_.push_back({element, node, first, just_one, copied, inside});
}

void SvgTreeBuilder::draw_group(std::uint32_t element, const Surroundings& own) {
  const XmlNode& node = xml_->node(element);
  add_node(SvgNode::Kind::Group, element, own, node.name == "g");
  if (node.name == "switch") {
    open(element, choice_of_switch(node), true, own);
  } else {
    open(element, node.first_child, false, own);
  }
}

/// The first child that can be drawn: what other programs know to show better comes before it.
std::uint32_t SvgTreeBuilder::choice_of_switch(const XmlNode& node) const {
  std::uint32_t child = node.first_child;
  while (child != XmlNode::none) {
    const XmlNode& each = xml_->node(child);
    if (role_of(each.name) != Role::Nothing && is_svg(each) && conditions_hold(each)) break;
    child = each.next_sibling;
  }
  return child;
}

void SvgTreeBuilder::draw_viewport(std::uint32_t element, const Surroundings& own) {
  const XmlNode& node = xml_->node(element);
  const XmlNode& around = xml_->node(open_.back().element);
  const XmlNode* use = around.name == "use" ? &around : nullptr;
  bool is_symbol = node.name == "symbol";
  if (is_symbol && use == nullptr) return;

  LengthFrame frame{own.viewport, own.style.font_size};
  auto side = [&](std::string_view name) {
    std::optional<SvgLength> length = use == nullptr ? std::nullopt : length_attribute(*use, name);
    if (!length && !is_symbol) length = length_attribute(node, name);
    return length.value_or(SvgLength{100, SvgLength::Unit::Percent});
  };
  std::optional<Viewport> viewport = fit_view_box(node, {frame.x(side("width")), frame.y(side("height"))});
  if (!viewport) return;
  Surroundings inside = own;
  if (!is_symbol) {
    inside.frame = inside.frame * shift(frame.x(length_attribute(node, "x").value_or(SvgLength{})),
                                        frame.y(length_attribute(node, "y").value_or(SvgLength{})));
  }
  inside.frame = inside.frame * viewport->transform;
  inside.viewport = viewport->size;
  add_node(SvgNode::Kind::Group, element, inside, false);
  open(element, node.first_child, false, inside);
}

void SvgTreeBuilder::draw_use(std::uint32_t element, const Surroundings& own) {
  const XmlNode& node = xml_->node(element);
  std::uint32_t target = ids_.find_href(node);
  if (target == XmlNode::none || target == element || is_open_[target]) return;
  LengthFrame frame{own.viewport, own.style.font_size};
  Surroundings inside = own;
  inside.frame = inside.frame * shift(frame.x(length_attribute(node, "x").value_or(SvgLength{})),
                                      frame.y(length_attribute(node, "y").value_or(SvgLength{})));
  add_node(SvgNode::Kind::Group, element, inside, false);
  open(element, target, true, inside);
}

std::optional<ResolvedPaint> SvgTreeBuilder::paint(const PaintChoice& choice, const Surroundings& own,
                                                   const std::vector<PathCommand>& commands) {
  bool area_matters = choice.server != XmlNode::none;
  return paints_.resolve(choice, own.style, own.viewport, area_matters && has_area(commands));
}

void SvgTreeBuilder::draw_shape(std::uint32_t element, const Surroundings& own) {
  LengthFrame frame{own.viewport, own.style.font_size};
  std::vector<PathCommand> commands = shape_commands(xml_->node(element), frame);
  commands.erase(std::find_if_not(commands.begin(), commands.end(),
                                  [](const PathCommand& command) { return is_finite(command); }),
                 commands.end());
  if (commands.size() < 2) return;
  if (open_.back().copied) copied_commands_ += commands.size();

  std::optional<SvgFill> fill;
  if (std::optional<ResolvedPaint> found = paint(own.style.fill, own, commands)) {
    double opacity = found->opacity * own.style.fill_opacity;
    if (opacity > 0) fill = SvgFill{std::move(found->paint), opacity, own.style.fill_rule};
  }
  std::optional<SvgStroke> stroke;
  double width = frame.other(own.style.stroke_width);
  if (own.style.fixed_stroke_width) {
    width /= std::sqrt(std::abs(own.frame.a * own.frame.d - own.frame.b * own.frame.c));
  }
  if (width > thinnest_stroke && std::isfinite(width)) {
    if (std::optional<ResolvedPaint> found = paint(own.style.stroke, own, commands)) {
      double opacity = found->opacity * own.style.stroke_opacity;
      if (opacity > 0) stroke = SvgStroke{std::move(found->paint), opacity, width};
    }
  }
  if (!fill && !stroke) return;
  SvgNode& node = add_node(SvgNode::Kind::Path, element, own, true);
  node.commands = std::move(commands);
  node.visible = own.style.visible;
  node.fill = std::move(fill);
  node.stroke = std::move(stroke);
}

}  // namespace purnel
