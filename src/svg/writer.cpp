#include "svg/writer.h"

#include <array>
#include <unordered_map>
#include <utility>
#include <vector>

#include "base/numbers.h"

namespace purnel {

namespace {

constexpr int decimals = 8;
constexpr std::size_t indent = 4;

class SvgWriter {
 public:
  SvgWriter(const SvgTree& tree, const SvgWriting& how) : tree_(tree), how_(how) {}

  std::string write() {
    const SvgNode& root = tree_.root();
    bool needs_frame = root.transform != Transform{} || root.opacity != 1;
    if (needs_frame) {
      write_tree(0, Transform{});
    } else {
      for (std::uint32_t child : root.children) write_tree(child, Transform{});
    }
    std::string text = "<svg";
    push_attribute(text, "width", short_number_text(tree_.page_size().x));
    push_attribute(text, "height", short_number_text(tree_.page_size().y));
    text += " xmlns=\"http://www.w3.org/2000/svg\">\n";
    if (!definitions_.empty()) text += "    <defs>\n" + definitions_ + "    </defs>\n";
    return text + body_ + "</svg>\n";
  }

 private:
  struct OpenGroup {
    const SvgNode* group;
    std::size_t next;
    Transform frame;  // what the groups written so far come to
  };

  /// The list of open groups stands in for recursion.
  void write_tree(std::uint32_t index, const Transform& frame) {
    std::vector<OpenGroup> open;
    auto write = [&](const SvgNode& node, const Transform& around) {
      if (node.kind == SvgNode::Kind::Path) {
        write_path(node, around);
      } else {
        open.push_back({&node, 0, start_group(node, around)});
        ++depth_;
      }
    };
    write(tree_.node(index), frame);
    while (!open.empty()) {
      OpenGroup& group = open.back();
      if (group.next < group.group->children.size()) {
        write(tree_.node(group.group->children[group.next++]), group.frame);
      } else {
        open.pop_back();
        --depth_;
        body_.append(depth_ * indent, ' ').append("</g>\n");
      }
    }
  }

  static void push_escaped(std::string& text, std::string_view value) {
    for (char c : value) {
      switch (c) {
        case '&':
          text += "&amp;";
          break;
        case '<':
          text += "&lt;";
          break;
        case '>':
          text += "&gt;";
          break;
        case '"':
          text += "&quot;";
          break;
        case '\t':
          text += "&#9;";
          break;
        case '\n':
          text += "&#10;";
          break;
        case '\r':
          text += "&#13;";
          break;
        default:
          text += c;
      }
    }
  }

  static void push_attribute(std::string& text, std::string_view name, std::string_view value) {
    text.append(" ").append(name).append("=\"");
    push_escaped(text, value);
    text += '"';
  }

  static void push_matrix(std::string& text, std::string_view name, const Transform& t) {
    std::string value = "matrix(";
    for (double number : {t.a, t.b, t.c, t.d, t.e, t.f}) {
      if (value.back() != '(') value += ' ';
      push_number(value, number, decimals);
    }
    value += ')';
    if (value != "matrix(1 0 0 1 0 0)") push_attribute(text, name, value);
  }

  /// What the program keeps on an element besides its look.
  void push_kept_attributes(const SvgNode& node) {
    for (const XmlAttribute& attribute : tree_.xml().node(node.element).attributes) {
      bool layer = attribute.name == "groupmode" || attribute.name == "data-name";
      bool ours = attribute.name.starts_with("data-purnel-") || attribute.name.starts_with("data-qm-");
      if (ours || layer) push_attribute(body_, attribute.name, attribute.value);
    }
  }

  /// The frame in which the group's content is to be written.
  Transform start_group(const SvgNode& node, const Transform& around) {
    body_.append(depth_ * indent, ' ').append("<g");
    if (!node.id.empty()) push_attribute(body_, "id", node.id);
    if (node.element != 0 && !node.id.empty()) push_kept_attributes(node);
    // A group that flattens everything has no frame of its own to write in.
    bool usable = node.transform.inverse().has_value();
    if (usable) push_matrix(body_, "transform", relative(node.transform, around));
    if (node.opacity != 1) push_attribute(body_, "opacity", short_number_text(node.opacity));
    body_ += ">\n";
    return usable ? node.transform : around;
  }

  static Transform relative(const Transform& transform, const Transform& around) {
    return transform == around ? Transform{} : around.inverse().value_or(Transform{}) * transform;
  }

  void write_path(const SvgNode& node, const Transform& around) {
    body_.append(depth_ * indent, ' ').append("<path");
    if (!node.id.empty()) push_attribute(body_, "id", node.id);
    push_kept_attributes(node);
    push_matrix(body_, "transform", relative(node.transform, around));
    std::string style;
    push_paint(style, "fill", node.fill ? &node.fill->paint : nullptr);
    if (node.fill) {
      push_declaration(style, "fill-opacity", short_number_text(node.fill->opacity));
      push_declaration(style, "fill-rule", node.fill->rule == FillRule::EvenOdd ? "evenodd" : "nonzero");
    }
    push_paint(style, "stroke", node.stroke ? &node.stroke->paint : nullptr);
    if (node.stroke) {
      push_declaration(style, "stroke-opacity", short_number_text(node.stroke->opacity));
      std::string width;
      push_number(width, node.stroke->width, decimals);
      push_declaration(style, "stroke-width", width);
    }
    push_declaration(style, "opacity", short_number_text(node.opacity));
    push_declaration(style, "visibility", node.visible ? "visible" : "hidden");
    push_attribute(body_, "style", style);
    push_attribute(body_, "d", path_data(node.commands));
    body_ += "/>\n";
  }

  void push_declaration(std::string& style, std::string_view name, std::string_view value) const {
    if (!style.empty()) style += ';';
    style.append(name).append(":").append(value);
    if (how_.against_important_rules) style += "!important";
  }

  void push_paint(std::string& style, std::string_view name, const SvgPaint* paint) {
    if (paint == nullptr) {
      push_declaration(style, name, "none");
    } else if (paint->gradient != nullptr) {
      push_declaration(style, name, "url(#" + gradient_id(*paint->gradient) + ")");
    } else {
      push_declaration(style, name, hex_text(paint->colour));
    }
  }

  static std::string path_data(const std::vector<PathCommand>& commands) {
    std::string data;
    auto push_point = [&](Point point) {
      push_number(data, point.x, decimals);
      data += ' ';
      push_number(data, point.y, decimals);
    };
    for (const PathCommand& command : commands) {
      if (!data.empty()) data += ' ';
      data += "MLQCZ"[static_cast<std::size_t>(command.kind)];
      if (command.kind == PathCommand::Kind::Close) continue;
      bool cubic = command.kind == PathCommand::Kind::Cubic;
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

  const std::string& gradient_id(const SvgGradient& gradient) {
    auto [place, is_new] = gradient_ids_.try_emplace(&gradient);
    if (is_new) {
      place->second = how_.paint_prefix + std::to_string(gradient_ids_.size());
      define(gradient, place->second);
    }
    return place->second;
  }

  void define(const SvgGradient& gradient, std::string_view id) {
    std::string_view name = gradient.radial ? "radialGradient" : "linearGradient";
    definitions_.append(2 * indent, ' ').append("<").append(name);
    push_attribute(definitions_, "id", id);
    push_attribute(definitions_, "gradientUnits",
                   gradient.in_box_units ? "objectBoundingBox" : "userSpaceOnUse");
    push_matrix(definitions_, "gradientTransform", gradient.transform);
    using Number = std::pair<std::string_view, double>;
    std::vector<Number> numbers = {
        {"x1", gradient.from.x}, {"y1", gradient.from.y}, {"x2", gradient.to.x}, {"y2", gradient.to.y}};
    if (gradient.radial) {
      numbers = {{"cx", gradient.to.x},   {"cy", gradient.to.y},   {"r", gradient.to_radius},
                 {"fx", gradient.from.x}, {"fy", gradient.from.y}, {"fr", gradient.from_radius}};
    }
    for (const auto& [attribute, number] : numbers) {
      std::string value;
      push_number(value, number, decimals);
      push_attribute(definitions_, attribute, value);
    }
    constexpr std::array<std::string_view, 3> spreads = {"pad", "reflect", "repeat"};
    push_attribute(definitions_, "spreadMethod", spreads[static_cast<std::size_t>(gradient.spread)]);
    definitions_ += ">\n";
    for (const GradientStop& stop : gradient.stops) {
      definitions_.append(3 * indent, ' ').append("<stop");
      std::string offset;
      push_number(offset, stop.offset, decimals);
      push_attribute(definitions_, "offset", offset);
      std::string style;
      push_declaration(style, "stop-color", hex_text(stop.colour));
      push_declaration(style, "stop-opacity", short_number_text(stop.opacity));
      push_attribute(definitions_, "style", style);
      definitions_ += "/>\n";
    }
    definitions_.append(2 * indent, ' ').append("</").append(name).append(">\n");
  }

  const SvgTree& tree_;
  const SvgWriting& how_;
  std::string definitions_;
  std::string body_;
  std::size_t depth_ = 1;
  std::unordered_map<const SvgGradient*, std::string> gradient_ids_;
};

}  // namespace

std::string svg_text(const SvgTree& tree, const SvgWriting& how) {
  return SvgWriter(tree, how).write();
}

}  // namespace purnel
