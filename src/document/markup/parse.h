#pragma once

#include <memory>
#include <string_view>

#include "base/bytes.h"
#include "base/encodings/xml.h"
#include "svg/tree.h"

namespace purnel {

/// Whether there may be pictures in an SVG text. Errors then name the step that deals with them.
bool may_hold_pictures(std::string_view text);

/// The drawing in an SVG text, also a gzip-compressed one. Pictures in it are never loaded: a design sets
/// them aside when it is read. Throws an `Error` that says which step failed.
std::shared_ptr<const SvgTree> parse_svg_tree(ByteView bytes);

std::shared_ptr<const SvgTree> parse_svg_tree(std::shared_ptr<const XmlDocument> xml);

}  // namespace purnel
