/*
 * Turns an object's optional parameters into complete settings for motif fills, tartans, appliqué
 * covers and photo stitching, putting defaults where nothing is given and holding some values
 * within limits.
 */
#include "design/objects/pattern_settings.h"

#include <algorithm>
#include <cmath>

#include "geom/box.h"
#include "stitch/fill/motif_tiles.h"

namespace purnel {

std::optional<Motif> object_motif(const DesignObject& object) {
  if (!object.params.motif) return std::nullopt;
  Box box = box_around(*object.params.motif);
  Point drawn = box.max - box.min;
  // Without a tile size the tiles are as large as the drawing itself, so they touch without a gap.
  auto [width, height] = object.params.tile.value_or(std::pair{drawn.x, drawn.y});

  Motif motif;
  motif.tile_w = 10 * width;
  motif.tile_h = 10 * height;
  motif.layout = object.params.layout.value_or(TileLayout::Brick);
  for (Polyline line : *object.params.motif) {
    // Moves the drawing's least corner to zero and goes from millimetres to units of 0.1 mm, like
    // the tile size above.
    for (Point& point : line) point = 10 * (point - box.min);
    motif.lines.push_back(std::move(line));
  }
  return can_be_tiled(motif) ? std::optional(std::move(motif)) : std::nullopt;
}

std::vector<std::pair<Rgb, double>> tartan_sett(const DesignObject& object, Rgb thread) {
  if (object.params.sett) return *object.params.sett;
  // Halfway to white: 0 becomes 128, 100 becomes 178 and 255 stays 255, so the sum fits into a
  // byte.
  auto paler = [](std::uint8_t channel) { return static_cast<std::uint8_t>(128 + channel / 2); };
  return {{thread, 4.0}, {{paler(thread.r), paler(thread.g), paler(thread.b)}, 2.0}};
}

AppliqueCover applique_cover(const Params& params) {
  // The cover has to hold the edge of the cloth: it can't slide off it as far as it likes.
  constexpr double least_hold_mm = 0.6;
  double width_mm = params.width.value_or(3);
  // A cover 2 mm wide may shift by (1 - 0.6) / 2 = 0.2 of its width, so positions run from 30 to
  // 70. At 3 mm the cap of 0.25 applies, and at 1.2 mm or less it stays centred.
  double most_aside =
      100 * std::fmin(0.25, std::fmax(0, width_mm / 2 - least_hold_mm) / std::fmax(width_mm, 0.001));
  double position = std::clamp(params.satin_position.value_or(50), 50 - most_aside, 50 + most_aside);
  return {.width = 10 * width_mm, .share_inside = position / 100};
}

PhotoSettings photo_object_settings(const DesignObject& object) {
  const Params& params = object.params;
  PhotoSettings settings;
  settings.angle = params.angle.value_or(settings.angle);
  settings.spacing = std::clamp(params.spacing.value_or(settings.spacing), 0.8, 4.0);
  settings.contrast = params.contrast.value_or(settings.contrast);
  settings.tolerance = params.tolerance.value_or(settings.tolerance);
  settings.dark_fabric = params.dark == true;
  settings.remove_background = params.no_background == true;
  return settings;
}

}  // namespace purnel
