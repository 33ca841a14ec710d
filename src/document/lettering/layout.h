#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "document/lettering/lettering.h"
#include "svg/style/style_guard.h"

namespace purnel {

/// The SVG text that shows a lettering, in mm around its own place: a `text` element, and before it an unseen
/// `path` with the id `guide_id` when the letters follow an arc or a guide. Those show the first line only.
///
/// Straight lines have the middle of their capitals' block at y = 0. `transform` is applied after the
/// lettering's own scale. `guard` knows the style rules of the drawing that the text is meant for.
std::string layout_lettering(const Lettering& lettering, std::string_view element_id,
                             std::string_view guide_id,
                             const std::optional<std::string>& transform = std::nullopt,
                             const StyleGuard& guard = {});

/// Whether that leaves out letters.
bool loses_lines(const Lettering& lettering);

/// In the lettering's case. There is always one, and empty ones are kept.
std::vector<std::string> split_text_lines(const Lettering& lettering);

/// The factors across and down that end the element's transform; none when it has none, as on a guide.
std::optional<std::pair<double, double>> lettering_scale(const Lettering& lettering);

/// What is left of an element's transform without those factors.
Transform without_lettering_scale(const Transform& transform, const Lettering& lettering);

}  // namespace purnel
