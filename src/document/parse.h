#pragma once

#include <memory>

#include "base/bytes.h"
#include "base/xml.h"
#include "svg/tree.h"

namespace purnel {

/// The drawing in an SVG text, also a gzip-compressed one. Pictures in it are never loaded: a design sets
/// them aside when it is read. Throws an `Error` that says which step failed.
std::shared_ptr<const SvgTree> parse_svg_tree(ByteView bytes);

std::shared_ptr<const SvgTree> parse_svg_tree(std::shared_ptr<const XmlDocument> xml);

}  // namespace purnel
