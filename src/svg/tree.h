#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/bytes.h"
#include "base/xml.h"
#include "geom/bezier_path.h"
#include "geom/point.h"
#include "geom/transform.h"
#include "params/colour.h"

namespace purnel {

struct GradientStop {
  double offset = 0;
  Rgb colour;
  double opacity = 1;
};

struct SvgPaint {
  enum class Kind : std::uint8_t { Colour, Gradient, Pattern };
  Kind kind = Kind::Colour;
  Rgb colour;
  std::vector<GradientStop> stops;  // of a gradient, inherited ones included
};

struct SvgFill {
  SvgPaint paint;
  double opacity = 1;
  FillRule rule = FillRule::NonZero;
};

struct SvgStroke {
  SvgPaint paint;
  double opacity = 1;
  double width = 1;  // in the element's own units
};

/// One thing that a drawing shows: a group or a path. Shapes are paths here, `use` is spelt out, and
/// every style rule is already applied.
struct SvgNode {
  enum class Kind : std::uint8_t { Group, Path };
  Kind kind = Kind::Group;
  std::string id;  // empty for the root, nested `svg`, `symbol`, `a` and whatever the reader adds
  std::uint32_t element = XmlNode::none;  // where it came from
  Transform transform;                    // from the element's own units to pixels, 96 to the inch
  std::vector<std::uint32_t> children;    // of a group, in drawing order

  // Of a path:
  std::vector<PathCommand> commands;  // in the element's own units
  bool visible = true;
  std::optional<SvgFill> fill;
  std::optional<SvgStroke> stroke;
};

/// A drawing as it looks, with everything that SVG lets a file leave unsaid worked out.
class SvgTree {
 public:
  /// Throws an `Error` when the bytes (also gzip-compressed) are no SVG.
  static SvgTree parse(ByteView bytes);
  static SvgTree build(std::shared_ptr<const XmlDocument> xml);

  /// The root group comes first.
  const std::vector<SvgNode>& nodes() const { return nodes_; }
  const SvgNode& root() const { return nodes_.front(); }
  const SvgNode& node(std::uint32_t index) const { return nodes_.at(index); }

  /// The first node drawn with this id, hidden ones included.
  const SvgNode* find(std::string_view id) const;

  /// Around all that is drawn, strokes included, in pixels; none for an empty drawing.
  std::optional<Box> bounding_box() const;

  /// The frame of the root element: from its user units to pixels.
  Transform root_frame() const;

  /// The frame that an element's own `transform` attribute is applied in: from its parent's units to pixels.
  Transform parent_frame(std::uint32_t element) const;

  const XmlDocument& xml() const { return *xml_; }

 private:
  std::shared_ptr<const XmlDocument> xml_;
  std::vector<SvgNode> nodes_;
  std::vector<Transform> frames_;  // of each XML element's content
};

}  // namespace purnel
