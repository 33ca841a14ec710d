#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "svg/building/paint_servers.h"
#include "svg/building/viewport.h"
#include "svg/style/style.h"
#include "svg/text.h"

namespace purnel {

/// Reads what the `text` elements of one drawing say: their characters, and the elements that these stand in.
class TextReader {
 public:
  TextReader(const XmlDocument& xml, ElementIds& ids, Styles& styles, PaintServers& paints)
      : xml_(xml), ids_(ids), styles_(styles), paints_(paints) {}

  /// `style` is the element's own. Throws an `Error` when the drawing, with all that `use` copies, has more
  /// text than any machine could sew.
  SvgText read(std::uint32_t element, const Style& style, const Transform& frame, Size viewport);

 private:
  TextElement read_element(const XmlNode& node, const Style& style, const Transform& frame, Size viewport);
  TextOnPath read_path(const XmlNode& node, const LengthFrame& lengths);
  void count(std::size_t characters, std::size_t bytes);

  const XmlDocument& xml_;
  ElementIds& ids_;
  Styles& styles_;
  PaintServers& paints_;
  std::map<std::uint32_t, std::shared_ptr<const TextPath>> paths_;  // by XML element
  std::size_t characters_ = 0;
  std::size_t bytes_ = 0;
};

}  // namespace purnel
