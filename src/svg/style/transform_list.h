#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "geom/transform.h"

namespace purnel {

/// The value of a `transform` attribute; none when any part of it is no SVG transform.
std::optional<Transform> parse_transform_list(std::string_view text);

/// The same as styles write it: with units, and functions for one direction.
std::optional<Transform> parse_css_transform(std::string_view text);

/// "matrix(a b c d e f)", with each number as `push(text, number)` appends it.
std::string write_matrix(const Transform& transform, void (*push)(std::string& text, double number));

}  // namespace purnel
