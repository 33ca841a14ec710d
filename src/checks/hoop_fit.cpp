#include "checks/hoop_fit.h"

#include <fmt/format.h>

#include <algorithm>

#include "geom/box.h"

namespace purnel {

namespace {

constexpr double rounding = 0.5;

Finding about_the_design(Severity severity, std::string message) {
  return {.object = std::nullopt, .at = std::nullopt, .message = std::move(message), .severity = severity};
}

}  // namespace

bool fits_area(Point size, Point area) {
  return size.x < area.x + rounding && size.y < area.y + rounding;
}

bool is_too_large(const StitchedDesign& design, const HoopSize& hoop) {
  return !fits_area(box_size(design.extent().value_or(Box())), {10 * hoop.width, 10 * hoop.height});
}

std::optional<Finding> check_hoop_fit(const StitchedDesign& design, const HoopSize& hoop, double room) {
  std::optional<Box> extent = design.extent();
  if (!extent) return std::nullopt;
  Point size = extent->max - extent->min;
  Point inside{10 * hoop.width, 10 * hoop.height};

  if (is_too_large(design, hoop)) {
    bool fits_turned = fits_area({size.y, size.x}, inside);
    return about_the_design(Severity::Error,
                            fmt::format("Design is {:.1f} × {:.1f} mm; the hoop sews {:.0f} × {:.0f} mm.{}",
                                        size.x / 10, size.y / 10, hoop.width, hoop.height,
                                        fits_turned ? " Turned a quarter turn, it fits."
                                                    : " Name a larger hoop, or scale the design down."));
  }

  double left = std::min({inside.x / 2 - extent->max.x, extent->min.x + inside.x / 2,
                          inside.y / 2 - extent->max.y, extent->min.y + inside.y / 2});
  if (left <= -rounding) {
    return about_the_design(
        Severity::Warning,
        "Design fits the hoop but isn't centered in it. Name a larger hoop, or change the X,Y of --place.");
  }

  double wanted = 10 * room - rounding;
  if (left >= wanted) return std::nullopt;
  double left_centered = std::min(inside.x - size.x, inside.y - size.y) / 2;
  double left_turned = std::min(inside.x - size.y, inside.y - size.x) / 2;
  return about_the_design(
      Severity::Note,
      fmt::format("Close to the hoop's edge: {:.1f} mm away; leave {:.0f} mm for the presser foot: {}",
                  std::max(0.0, left) / 10, room,
                  left_centered >= wanted ? "change the X,Y of --place."
                  : left_turned >= wanted ? "turn it a quarter turn, which leaves that."
                                          : "make it smaller, or use a bigger hoop."));
}

}  // namespace purnel
