/*
 * Makes settings usable by swapping numbers that aren't finite for their defaults and clamping
 * those that have a range.
 */
#include "stitch/photo/photo_settings.h"

#include <algorithm>
#include <cmath>

namespace purnel {

PhotoSettings within_ranges(PhotoSettings settings) {
  const PhotoSettings defaults;
  auto limit = [&](double PhotoSettings::*field, double least, double most) {
    settings.*field =
        std::clamp(std::isfinite(settings.*field) ? settings.*field : defaults.*field, least, most);
  };
  if (!std::isfinite(settings.angle)) settings.angle = defaults.angle;
  limit(&PhotoSettings::spacing, 0.8, 4);
  limit(&PhotoSettings::contrast, -100, 100);
  limit(&PhotoSettings::density, 0.25, 1.5);
  limit(&PhotoSettings::run_length, 1, 6);
  // Needs the limited spacing, and `min_width` needs both. At spacing 0.8 and thread 0.4 its upper
  // limit is 0.4, still above the least of 0.2, as `clamp` requires.
  limit(&PhotoSettings::thread_width, 0.1, settings.spacing / 2);
  limit(&PhotoSettings::min_width, 0.2, settings.spacing - settings.thread_width);
  limit(&PhotoSettings::gamma, 0.5, 3);
  limit(&PhotoSettings::tolerance, 0, 1);
  return settings;
}

}  // namespace purnel
