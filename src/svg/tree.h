#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/encodings/xml.h"
#include "geom/curves/bezier_path.h"
#include "geom/point.h"
#include "geom/transform.h"
#include "params/colour.h"
#include "svg/style/pen_marks.h"

namespace purnel {

struct GradientStop {
  double offset = 0;
  Rgb colour;
  double opacity = 1;
  friend bool operator==(const GradientStop&, const GradientStop&) = default;
};

/// A gradient with all that it takes from others, as one shape sees it.
struct SvgGradient {
  enum class Spread : std::uint8_t { Pad, Reflect, Repeat };
  bool radial = false;
  bool in_box_units = true;  // its numbers are shares of the painted shape's box, else the shape's own units
  Transform transform;
  Point from;              // where a linear one starts; the focus of a radial one
  Point to;                // where a linear one ends; the centre of a radial one
  double from_radius = 0;  // of a radial one
  double to_radius = 0;
  Spread spread = Spread::Pad;
  std::vector<GradientStop> stops;  // two or more: less is no gradient
};

struct SvgPaint {
  enum class Kind : std::uint8_t { Colour, Gradient, Pattern, Picture };
  Kind kind = Kind::Colour;
  Rgb colour;                                   // of a gradient its first stop's, else black
  std::shared_ptr<const SvgGradient> gradient;  // null for the others
  std::uint32_t server = XmlNode::none;         // the XML element of a gradient, a pattern or a picture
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
  LineCap cap = LineCap::Butt;
  LineJoin join = LineJoin::Miter;
  double miter_limit = default_miter_limit;
  bool behind_fill = false;
  bool dashed = false;
};

struct SvgText;
struct TextReplacement;

/// One thing that a drawing shows: a group, a path or a text. Shapes are paths here, `use` and markers are
/// spelt out, and every style rule is already applied.
struct SvgNode {
  enum class Kind : std::uint8_t { Group, Path, Text };
  Kind kind = Kind::Group;
  std::string id;  // empty for the root, nested `svg`, `symbol`, `a` and whatever the reader adds
  std::uint32_t element = XmlNode::none;    // where it came from
  Transform transform;                      // from the element's own units to pixels, 96 to the inch
  std::vector<std::uint32_t> children;      // of a group, in drawing order
  double opacity = 1;                       // of the node as a whole; one that would be 0 is not in the tree
  std::uint32_t clip_path = XmlNode::none;  // XML elements; nothing in the tree is cut by them
  std::uint32_t mask = XmlNode::none;
  double blur = 0;  // standard deviation of a filter that does nothing else, in the element's own units

  // Of a path:
  std::vector<PathCommand> commands;  // in the element's own units
  bool visible = true;
  std::optional<SvgFill> fill;
  std::optional<SvgStroke> stroke;

  std::shared_ptr<const SvgText> text;  // of a text: see svg/text.h
};

/// What shows of a node through clip paths and masks.
struct SvgOpening {
  Shape area;
  double opacity = 1;
};

/// A drawing as it looks, with everything that SVG lets a file leave unsaid worked out.
///
/// Groups are nested at most `XmlDocument::deepest` deep. Of dashes it only tells that a line has them, and
/// of filters only plain blurs are read.
class SvgTree {
 public:
  /// Throws an `Error` when the document is no SVG.
  static SvgTree build(std::shared_ptr<const XmlDocument> xml);

  /// The root group comes first, and each group is followed by all that it holds.
  const std::vector<SvgNode>& nodes() const { return nodes_; }
  const SvgNode& root() const { return nodes_.front(); }
  const SvgNode& node(std::uint32_t index) const { return nodes_.at(index); }

  /// The first node drawn with this id, hidden ones included.
  const SvgNode* find(std::string_view id) const;

  /// Around all that is drawn, strokes included, in pixels; none for an empty drawing.
  std::optional<Box> bounding_box() const;

  /// Of each node, with that of the groups around it.
  std::vector<double> opacities() const;

  /// The XML elements of the pictures that are shown. They have no nodes, but for those in what `content_of`
  /// gives: there each is a rectangle that is painted with it.
  const std::vector<std::uint32_t>& pictures() const { return pictures_; }

  /// Width and height of the page, in pixels; (0, 0) where nothing can be drawn.
  Point page_size() const { return page_size_; }

  /// The frame of the root element: from its user units to pixels.
  Transform root_frame() const { return root().transform; }

  /// The frame that an element's own `transform` attribute is applied in: from its parent's units to pixels.
  /// Where the parent is drawn several times, its first time counts; none when it is never drawn.
  std::optional<Transform> parent_frame(std::uint32_t element) const;

  /// What an element of the same file holds that never shows by itself, such as a pattern, in that element's
  /// own units.
  SvgTree content_of(std::uint32_t element) const;

  /// The tree of `xml`, which differs from this one's in one text, without laying out the others again.
  /// `text` is the new one as it was drawn in the same surroundings.
  SvgTree with_text(std::shared_ptr<const XmlDocument> xml, const TextReplacement& replacement,
                    const SvgNode& text) const;

  const XmlDocument& xml() const { return *xml_; }

 private:
  friend class SvgTreeBuilder;
  SvgTree() = default;

  std::shared_ptr<const XmlDocument> xml_;
  Point page_size_;
  std::vector<SvgNode> nodes_;
  std::vector<std::uint32_t> pictures_;
  std::unordered_map<std::string_view, std::uint32_t> nodes_by_id_;
  std::unordered_map<std::uint32_t, Transform>
      frames_;  // of the content of each XML element that holds others
};

}  // namespace purnel
