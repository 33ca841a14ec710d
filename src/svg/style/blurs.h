#pragma once

#include "base/encodings/xml.h"
#include "svg/style/element_ids.h"
#include "svg/style/length.h"

namespace purnel {

/// The standard deviation by which a `filter` element blurs, 0 when it does anything else, too. A percentage
/// is one of the size of what is drawn.
SvgLength blur_of(const XmlDocument& xml, ElementIds& ids, std::uint32_t filter);

/// The same for "blur(2px)", which needs no such element.
SvgLength parse_blur(std::string_view text);

}  // namespace purnel
