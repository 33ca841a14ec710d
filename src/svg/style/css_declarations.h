#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace purnel {

/// What styles can say about a drawing that matters for sewing it.
enum class Property : std::uint8_t {
  AlignmentBaseline,
  BaselineShift,
  ClipPath,
  ClipRule,
  Colour,
  Direction,
  Display,
  DominantBaseline,
  Fill,
  FillOpacity,
  FillRule,
  Filter,
  FloodColour,
  FloodOpacity,
  Font,
  FontFamily,
  FontKerning,
  FontSize,
  FontStretch,
  FontStyle,
  FontVariant,
  FontVariationSettings,
  FontWeight,
  LetterSpacing,
  Marker,  // all three at once
  MarkerEnd,
  MarkerMiddle,
  MarkerStart,
  Mask,
  MaskType,
  Opacity,
  PaintOrder,
  StopColour,
  StopOpacity,
  Stroke,
  StrokeDashes,
  StrokeLineCap,
  StrokeLineJoin,
  StrokeMiterLimit,
  StrokeOpacity,
  StrokeWidth,
  TextAnchor,
  TextDecoration,
  TextTransform,
  Transform,
  TransformBox,
  TransformOrigin,
  VectorEffect,
  Visibility,
  WhiteSpace,
  WordSpacing,
  WritingMode,

  // Where a shape lies and how large it is, in place of its attributes:
  CentreX,
  CentreY,
  Height,
  Radius,
  RadiusX,
  RadiusY,
  Width,
  X,
  Y,
};

constexpr bool is_geometry(Property property) {
  return property >= Property::CentreX;
}

std::optional<Property> property_named(std::string_view name);

struct Declaration {
  Property property;
  std::string_view value;
  bool important = false;
};

/// A value that can't be read leaves the one before it in force.
template <class Value>
void set_if(const std::optional<Value>& value, Value& place) {
  if (value) place = *value;
}

/// The declarations of a `style` attribute or of a rule's block. What is not understood is passed over up to
/// the next ";". The values are parts of `text`, which must be free of comments.
std::vector<Declaration> parse_declarations(std::string_view text);

/// The first place of one of `marks` that stands in no string and no brackets; the text's end without one.
std::size_t find_css_mark(std::string_view text, std::string_view marks);

/// Where the block ends whose "{" stands just before the text.
std::size_t end_of_css_block(std::string_view text);

/// The text with a blank for each comment.
std::string without_css_comments(std::string_view text);

}  // namespace purnel
