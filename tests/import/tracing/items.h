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

}  // namespace purnel
