#include "commands/steps/no_stitches.h"

#include <fmt/core.h>

#include <algorithm>
#include <optional>

#include "document/reading/inheritance.h"
#include "document/reading/objects.h"

namespace purnel {

namespace {

/// Nobody means to sew a whole design that is smaller.
constexpr double speck_mm = 2;

std::optional<std::string> why_without_objects(const Document& document) {
  bool is_drawing = document.source_path.has_value();
  // Its notes have already said what was left out.
  if (!is_drawing || !document.notes.empty()) return std::nullopt;
  if (document.image_sources->empty()) return "it shows no shape with a fill or a stroke";
  return "it holds only a picture. Give the picture's own file to `purnel convert` (a logo) or `purnel "
         "photo`";
}

std::optional<std::string> likely_reason(const Document& document) {
  if (document.objects.empty()) return why_without_objects(document);
  if (std::ranges::all_of(document.objects, is_switched_off, &DesignObject::params))
    return "all its shapes are set to skip or hide";
  Box extent = extent_of(document.objects).value_or(Box());
  Point size_mm = (extent.max - extent.min) / 10;
  if (std::max(size_mm.x, size_mm.y) >= speck_mm) return std::nullopt;
  return fmt::format("it is only {:.1f} × {:.1f} mm. Its size comes from the page's width and height",
                     size_mm.x, size_mm.y);
}

}  // namespace

std::string no_stitches_message(const Document& document) {
  std::optional<std::string> reason = likely_reason(document);
  return "The design has no stitches" + (reason ? ": " + *reason : "") + ".";
}

}  // namespace purnel
