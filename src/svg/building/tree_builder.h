#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <vector>

#include "svg/building/markers.h"
#include "svg/building/paint_servers.h"
#include "svg/building/text_reader.h"
#include "svg/building/viewport.h"
#include "svg/style/element_ids.h"
#include "svg/style/style.h"
#include "svg/text/layout.h"
#include "svg/tree.h"

namespace purnel {

/// What a clip path or a mask lets through: most often the places where its content is solid, and light.
struct SvgStencil {
  /// How much shows through what is painted so.
  double light(Rgb colour, double opacity) const;

  SvgTree content;
  Ring window;  // in pixels: a mask's own area, beyond which nothing shows; empty for a clip path

  // How much shows where nothing is painted, through black and through white:
  double through_nothing = 0;
  double through_black = 0;
  double through_white = 1;
};

/// Draws an XML document into an `SvgTree`, element by element in the order in which they are painted.
///
/// The groups that are open stand in a list, not on the call stack, and what `use` copies is counted: no
/// file can take more than its share of depth, time or memory.
class SvgTreeBuilder {
 public:
  explicit SvgTreeBuilder(std::shared_ptr<const XmlDocument> xml);

  SvgTree build();

  /// For further parts of the same file, of which one builder makes any number.
  explicit SvgTreeBuilder(const SvgTree& drawing) : SvgTreeBuilder(drawing.xml_) {}

  /// See `SvgTree::content_of`.
  SvgTree build_content(std::uint32_t element);

  /// A `clipPath` or a `mask` as it lies on an element that is drawn in `frame` and has the box `box` there.
  SvgStencil build_stencil(std::uint32_t element, const Transform& frame, const Box& box);

  /// A `pattern` as it lies on a shape with the box `box`, in the shape's own units. None where it paints
  /// nothing.
  std::optional<PatternTile> tile_of(std::uint32_t pattern, const Box& box);

 private:
  /// What an element is drawn in.
  struct Surroundings {
    Transform frame;
    Style style;
    Size viewport;
  };

  /// A group whose content is being drawn.
  struct OpenGroup {
    std::uint32_t element;
    std::uint32_t node;
    std::uint32_t next;  // the XML node to draw next
    bool just_one;       // and no other after it
    bool copied;         // by a `use`, together with all in it
    Surroundings inside;
    std::vector<MarkerPlace> markers = {};  // of a path, those yet to be drawn, the next one last
  };

  Size viewport() const;
  Surroundings in_place(std::uint32_t element);
  void try_light(SvgStencil& mask, const Style& style);
  SvgTree draw_part(std::uint32_t element, const Surroundings& inside);
  void draw_all(std::uint32_t element, std::uint32_t first, const Surroundings& inside);
  void draw(std::uint32_t element);
  void draw_group(std::uint32_t element, const Surroundings& own);
  void draw_viewport(std::uint32_t element, const Surroundings& own);
  void draw_use(std::uint32_t element, const Surroundings& own);
  void draw_shape(std::uint32_t element, const Surroundings& own);
  void open_markers(std::uint32_t element, const Surroundings& own, std::vector<MarkerPlace> places);
  void draw_next_marker();
  void draw_text(std::uint32_t element, const Surroundings& own);
  void draw_picture(std::uint32_t element, const Surroundings& own);

  void open(std::uint32_t element, std::uint32_t first, bool just_one, const Surroundings& inside);
  SvgNode& add_node(SvgNode::Kind kind, std::uint32_t element, const Surroundings& own, bool keeps_id);
  void count_copy(const XmlNode& node);

  std::uint32_t choice_of_switch(const XmlNode& node) const;

  std::shared_ptr<const XmlDocument> xml_;
  SvgTree tree_;
  ElementIds ids_;
  Styles styles_;
  PaintServers paints_;
  TextReader texts_;
  TextLayout layout_;
  std::deque<OpenGroup> open_;
  std::vector<bool> is_open_;  // by XML element: what a `use` may not name
  bool draws_clip_path_ = false;
  bool draws_pictures_ = false;
  std::size_t copied_nodes_ = 0;
  std::size_t copied_bytes_ = 0;
  std::size_t copied_commands_ = 0;
};

}  // namespace purnel
