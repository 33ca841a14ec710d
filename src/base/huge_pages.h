#pragma once

#include <cstddef>
#include <vector>

// Which memory should come in huge pages? Fetching it in small ones takes longer than decoding a photo into
// it. These are only hints: nothing but speed depends on them.

namespace purnel {

inline constexpr std::size_t huge_page = 2 << 20;

/// For untouched memory, all of which is about to be written.
void prefer_huge_pages(void* start, std::size_t bytes);

/// For the next megabytes that this thread is given. Called once by each thread that has much to do, after
/// `keep_free_memory`.
void prefer_huge_pages();

/// An empty list with room for `count` items, for the pixels of a picture.
template <class Item>
std::vector<Item> room_for_pixels(std::size_t count) {
  std::vector<Item> items;
  items.reserve(count);
  prefer_huge_pages(items.data(), count * sizeof(Item));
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
