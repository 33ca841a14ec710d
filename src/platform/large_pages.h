#pragma once

#include <cstddef>
#include <vector>

namespace purnel {

/// Tells the system that all of this untouched memory is about to be written. Fetching it page by page takes
/// longer than decoding a photo into it. Only a hint: nothing but speed depends on it.
void prefer_large_pages(void* start, std::size_t bytes);

/// An empty list with room for `count` items, for the pixels of a picture.
template <class Item>
std::vector<Item> room_for_pixels(std::size_t count) {
  std::vector<Item> items;
  items.reserve(count);
  prefer_large_pages(items.data(), count * sizeof(Item));
  return items;
}

/// The same, filled with zeros.
template <class Item>
std::vector<Item> zeroed_pixels(std::size_t count) {
  std::vector<Item> items = room_for_pixels<Item>(count);
  items.resize(count);
  return items;
}

}  // namespace purnel
