#include "svg/building/paint_servers.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "geom/transform_measures.h"
#include "svg/bounds.h"
#include "svg/building/element_rules.h"
#include "svg/style/transform_list.h"

namespace purnel {

namespace {

// Drawing programs leave widths like 3e-17 behind where somebody took a line away.
constexpr double thinnest_stroke = 1e-6;

ResolvedPaint solid(const GradientStop& stop) {
  return {{SvgPaint::Kind::Colour, stop.colour, nullptr, XmlNode::none}, stop.opacity};
}

/// A number of a gradient or a pattern: a share of the box, or a length.
class ServerNumbers {
 public:
  ServerNumbers(const std::vector<const XmlNode*>& references, bool in_box_units, Size viewport)
      : references_(references), frame_{in_box_units ? Size{1, 1} : viewport} {}

  double x(std::string_view name, double otherwise) const { return frame_.x(length(name, otherwise)); }
  double y(std::string_view name, double otherwise) const { return frame_.y(length(name, otherwise)); }
  double other(std::string_view name, double otherwise) const {
    return frame_.other(length(name, otherwise));
  }
  bool has(std::string_view name) const { return inherited_attribute(references_, name) != nullptr; }

 private:
  SvgLength length(std::string_view name, double percent_otherwise) const {
    const XmlAttribute* attribute = inherited_attribute(references_, name);
    std::optional<SvgLength> length = attribute == nullptr ? std::nullopt : parse_length(attribute->value);
    return length.value_or(SvgLength{percent_otherwise, SvgLength::Unit::Percent});
  }

  const std::vector<const XmlNode*>& references_;
  LengthFrame frame_;
};

}  // namespace

std::optional<SvgFill> PaintServers::fill_of(const Style& style, Size viewport, bool has_area) {
  std::optional<ResolvedPaint> found = resolve(style.fill, style, viewport, has_area);
  if (!found) return std::nullopt;
  return SvgFill{std::move(found->paint), found->opacity * style.fill_opacity, style.fill_rule};
}

std::optional<SvgStroke> PaintServers::stroke_of(const Style& style, const Transform& frame, Size viewport,
                                                 bool has_area) {
  double width = LengthFrame{viewport, style.text.font_size}.other(style.stroke_width);
  if (style.fixed_stroke_width) width /= mean_scale(frame);
  if (!(width > thinnest_stroke && std::isfinite(width))) return std::nullopt;
  std::optional<ResolvedPaint> found = resolve(style.stroke, style, viewport, has_area);
  if (!found || !(found->opacity * style.stroke_opacity > 0)) return std::nullopt;
  return SvgStroke{std::move(found->paint),
                   found->opacity * style.stroke_opacity,
                   width,
                   style.line_cap,
                   style.line_join,
                   style.miter_limit,
                   style.stroke_behind_fill,
                   style.dashed};
}

std::vector<GradientStop> PaintServers::stops_of(const References& references) {
  std::vector<GradientStop> stops;
  for (const XmlNode* node : references) {
    std::optional<Style> around;
    for (std::uint32_t i = node->first_child; i != XmlNode::none; i = xml_.node(i).next_sibling) {
      const XmlNode& child = xml_.node(i);
      if (child.name != "stop") continue;
      if (!around) around = styles_.style_in_place(child.parent);
      Style style = styles_.style_of(i, *around);
      GradientStop stop;
      SvgLength offset = length_attribute(child, "offset").value_or(SvgLength{});
      stop.offset = std::clamp(offset.pixels(1, 0), stops.empty() ? 0 : stops.back().offset, 1.0);
      CssColour colour = plain_colour(style.stop_colour, style).value_or(CssColour{});
      stop.colour = colour.rgb;
      stop.opacity = colour.alpha * style.stop_opacity;
      stops.push_back(stop);
    }
    if (!stops.empty()) break;
  }
  return stops;
}

std::optional<ResolvedPaint> PaintServers::gradient(std::uint32_t server, Size viewport) {
  References references = ids_.reference_chain(server);
  auto made = std::make_shared<SvgGradient>();
  made->stops = stops_of(references);
  const std::vector<GradientStop>& stops = made->stops;
  bool shows =
      std::any_of(stops.begin(), stops.end(), [](const GradientStop& each) { return each.opacity > 0; });
  if (!shows) return std::nullopt;
  if (stops.size() == 1) return solid(stops.front());

  const XmlAttribute* units = inherited_attribute(references, "gradientUnits");
  made->in_box_units = units == nullptr || units->value != "userSpaceOnUse";
  if (const XmlAttribute* transform = inherited_attribute(references, "gradientTransform")) {
    made->transform = parse_transform_list(transform->value).value_or(Transform{});
  }
  const XmlAttribute* spread = inherited_attribute(references, "spreadMethod");
  if (spread != nullptr && spread->value == "reflect") made->spread = SvgGradient::Spread::Reflect;
  if (spread != nullptr && spread->value == "repeat") made->spread = SvgGradient::Spread::Repeat;

  ServerNumbers numbers(references, made->in_box_units, viewport);
  made->radial = references.front()->name == "radialGradient";
  if (made->radial) {
    made->to = {numbers.x("cx", 50), numbers.y("cy", 50)};
    made->to_radius = numbers.other("r", 50);
    made->from = {numbers.has("fx") ? numbers.x("fx", 50) : made->to.x,
                  numbers.has("fy") ? numbers.y("fy", 50) : made->to.y};
    made->from_radius = numbers.other("fr", 0);
    if (!(made->to_radius > 0)) return solid(stops.back());
  } else {
    made->from = {numbers.x("x1", 0), numbers.y("y1", 0)};
    made->to = {numbers.x("x2", 100), numbers.y("y2", 0)};
    if (made->from == made->to) return solid(stops.back());
  }
  SvgPaint paint{SvgPaint::Kind::Gradient, stops.front().colour, made, server};
  return ResolvedPaint{std::move(paint), 1};
}

bool PaintServers::draws_pattern(const References& references) const {
  for (std::string_view side : {"width", "height"}) {
    const XmlAttribute* attribute = inherited_attribute(references, side);
    std::optional<SvgLength> length = attribute == nullptr ? std::nullopt : parse_length(attribute->value);
    if (!length || !(length->value > 0)) return false;
  }
  return holder_of(references) != nullptr;
}

/// The first that holds anything.
const XmlNode* PaintServers::holder_of(const References& references) const {
  for (const XmlNode* node : references) {
    for (std::uint32_t i = node->first_child; i != XmlNode::none; i = xml_.node(i).next_sibling) {
      if (xml_.node(i).is_element()) return node;
    }
  }
  return nullptr;
}

std::optional<PatternTile> PaintServers::tile_of(std::uint32_t pattern, Size viewport, const Box& box) {
  References references = ids_.reference_chain(pattern);
  const XmlNode* holder = holder_of(references);
  if (holder == nullptr) return std::nullopt;
  auto in_box_units = [&](std::string_view name, bool otherwise) {
    const XmlAttribute* units = inherited_attribute(references, name);
    return units == nullptr ? otherwise : units->value == "objectBoundingBox";
  };
  bool is_share = in_box_units("patternUnits", true);
  ServerNumbers numbers(references, is_share, viewport);
  Transform units = is_share ? box_frame(box) : Transform{};
  Point corner = units({numbers.x("x", 0), numbers.y("y", 0)});
  Point size = units.linear({numbers.x("width", 0), numbers.y("height", 0)});

  // What is drawn starts at the tile's own corner.
  Transform content;
  auto has_view = std::ranges::find_if(
      references, [](const XmlNode* node) { return plain_attribute(*node, "viewBox") != nullptr; });
  if (has_view != references.end()) {
    std::optional<Viewport> view = fit_view_box(**has_view, {size.x, size.y});
    if (!view) return std::nullopt;
    content = view->transform;
  } else if (in_box_units("patternContentUnits", false)) {
    content = box_frame({{}, box.max - box.min});
  }
  std::optional<Transform> to_content = content.inverse();
  if (!to_content || !(size.x > 0 && size.y > 0)) return std::nullopt;

  Transform turned;
  if (const XmlAttribute* transform = inherited_attribute(references, "patternTransform"))
    turned = parse_transform_list(transform->value).value_or(Transform{});
  return PatternTile{static_cast<std::uint32_t>(holder - xml_.nodes().data()),
                     {(*to_content)(Point{}), (*to_content)(size)},
                     turned * shift(corner.x, corner.y) * content};
}

std::optional<ResolvedPaint> PaintServers::resolve(const PaintChoice& choice, const Style& style,
                                                   Size viewport, bool has_area) {
  if (choice.server != XmlNode::none) {
    std::string_view name = xml_.node(choice.server).name;
    if (name == "linearGradient" || name == "radialGradient") {
      auto [place, is_new] = gradients_.try_emplace({choice.server, viewport});
      if (is_new) place->second = gradient(choice.server, viewport);
      const std::optional<ResolvedPaint>& found = place->second;
      bool paints =
          found && (found->paint.gradient == nullptr || !found->paint.gradient->in_box_units || has_area);
      return paints ? found : std::nullopt;
    }
    if (name == "pattern") {
      if (!draws_pattern(ids_.reference_chain(choice.server))) return std::nullopt;
      return ResolvedPaint{{SvgPaint::Kind::Pattern, {}, nullptr, choice.server}, 1};
    }
  }
  std::optional<CssColour> colour = plain_colour(choice, style);
  if (!colour) return std::nullopt;
  return ResolvedPaint{{SvgPaint::Kind::Colour, colour->rgb, nullptr, XmlNode::none}, colour->alpha};
}

}  // namespace purnel
