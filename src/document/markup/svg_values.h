#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/bytes.h"
#include "base/encodings/xml.h"
#include "geom/transform.h"

namespace purnel {

// Attribute values that Purnel reads from a design's text itself, where the drawing tree doesn't tell:
// of pictures, which aren't drawn, and of transforms that it is about to rewrite.

/// The value of a `transform` attribute; the identity when the text is none.
Transform parse_transform_attr(std::string_view text);

/// "matrix(a b c d e f)" with six decimals at most.
std::string matrix_text(const Transform& transform);

/// The same with all the digits that it takes to read it back.
std::string exact_matrix_text(const Transform& transform);

/// The factor by which a transform enlarges; none when it also skews or stretches.
std::optional<double> similarity_scale(const Transform& transform);

/// In pixels; `reference` is what 100 % stands for. None for em, ex and anything that isn't one length.
std::optional<double> svg_length_px(std::string_view text, double reference);

/// The numbers between white space and commas; other pieces are passed over.
std::vector<double> list_numbers(std::string_view text);

/// A property from the `style` attribute, else from the attribute of its name.
std::optional<std::string_view> style_property(const XmlNode& element, std::string_view name);

/// What follows the header of an inline PNG, JPEG, GIF or WebP picture ("data:image/png;base64,…").
std::optional<std::string_view> image_data_url_payload(std::string_view text);

/// The file that this spells. Throws an `Error`.
Bytes picture_file(std::string_view payload);

}  // namespace purnel
