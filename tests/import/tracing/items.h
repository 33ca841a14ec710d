#pragma once

#include "import/tracing/traced_item.h"
#include "support/rectangle.h"

namespace purnel {

inline constexpr Rgb black = {0, 0, 0}, red = {220, 30, 30}, blue = {30, 60, 220};

/// Here a pixel is 0.1 mm. `number` tells the items apart.
inline TracedItem region(Shape rings, Rgb colour, std::size_t number = 0) {
  TracedItem item;
  rebuild_item(item, std::move(rings), 1);
  item.colour = item.traced_colour = colour;
  item.source_index = number;
  return item;
}

/// Four letters "n" of 4 mm, some with a broader pen than others, and an "i" with its dot.
inline std::vector<TracedItem> word(double pen, Rgb colour = red) {
  auto arch = [colour](double x, double width) {
    return region({{{x, 0},
                    {x + 25, 0},
                    {x + 25, 40},
                    {x + 25 - width, 40},
                    {x + 25 - width, width},
                    {x + width, width},
                    {x + width, 40},
                    {x, 40}}},
                  colour);
  };
  return {arch(0, 0.9 * pen),
          arch(35, 1.2 * pen),
          region({rectangle(70, 0, pen, 40)}, colour),
          region({rectangle(70, -14, 1.3 * pen, 1.3 * pen)}, colour),
          arch(85, 0.9 * pen),
          arch(120, pen)};
}

}  // namespace purnel
