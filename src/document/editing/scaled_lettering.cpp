/*
 * Moves the scale in the `transform` of a lettering's element into the lettering's own options.
 * The transform is split into factors across and down, the options are multiplied by them, and the
 * lettering is laid out again with a frame that has the scale divided out. If either step gives
 * nothing, the document stays as it was.
 */
#include "document/editing/scaled_lettering.h"

#include <cmath>

#include "document/editing/edit_lettering.h"
#include "document/lettering/layout.h"
#include "document/lettering/read_lettering.h"
#include "document/markup/svg_values.h"
#include "document/reading/bx_outlines.h"
#include "svg/style/css_selector.h"

namespace purnel {

namespace {

/// The factors across and down; none for a transform that flattens or shears, or that doesn't scale.
std::optional<Point> scale_of(const Transform& transform) {
  // These are the images of a unit step across and down. Their dot product is compared with the
  // product of their lengths, so the test for shear doesn't depend on size.
  Point across{transform.a, transform.b}, down{transform.c, transform.d};
  Point scale{length(across), length(down)};
  if (scale.x <= 1e-9 || scale.y <= 1e-9) return std::nullopt;
  if (std::abs(dot(across, down)) > 1e-6 * scale.x * scale.y) return std::nullopt;
  if (std::abs(scale.x - 1) < 1e-4 && std::abs(scale.y - 1) < 1e-4) return std::nullopt;
  return scale;
}

// Size follows the factor down, and `hscale` makes up the difference across: with factors 3 and 2,
// size 10 and `hscale` 100 become 20 and 150.
std::optional<Lettering> scaled(Lettering lettering, Point scale) {
  lettering.size *= scale.y;
  lettering.spacing *= scale.x;
  lettering.arc *= scale.y;
  lettering.hscale = scale.x * lettering.hscale / scale.y;
  for (auto& [character, shift] : lettering.kern) shift *= scale.x;
  // Options beyond these limits would read back as others.
  if (lettering.hscale < 20 || lettering.hscale > 400 || lettering.size < 1) return std::nullopt;
  return lettering;
}

}  // namespace

void fold_scale_into_lettering(Document& document, std::size_t index) {
  std::optional<Lettering> lettering = object_lettering(document, index);
  if (!lettering || lettering->path) return;
  const DesignObject& object = document.objects[index];
  if (object.edited && !has_font_stitches(document, object)) return;
  const XmlAttribute* attribute =
      plain_attribute(document.tree->xml().node(object.source.element), "transform");
  if (!attribute) return;

  Transform frame = without_lettering_scale(parse_transform_attr(attribute->value), *lettering);
  std::optional<Point> scale = scale_of(frame);
  // Dividing on the right shortens the frame's axes to length 1 but keeps its turn and offset: {2,
  // 0, 0, 2, 5, 7} becomes {1, 0, 0, 1, 5, 7}.
  if (std::optional<Lettering> resized = scale ? scaled(*lettering, *scale) : std::nullopt)
    edit_lettering(document, index, *resized, frame * Transform{1 / scale->x, 0, 0, 1 / scale->y, 0, 0});
}

}  // namespace purnel
