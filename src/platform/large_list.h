#pragma once

#include <cstddef>
#include <new>
#include <vector>

#include "platform/large_pages.h"

namespace purnel {

/// Gives long lists whole large pages.
template <class Item>
struct LargePageAllocator {
  using value_type = Item;

  Item* allocate(std::size_t count) {
    if (!is_long(count)) return std::allocator<Item>().allocate(count);
    const std::size_t bytes = (count * sizeof(Item) + page - 1) / page * page;
    void* start = ::operator new (bytes, std::align_val_t{page});
    prefer_large_pages(start, bytes);
    return static_cast<Item*>(start);
  }

  void deallocate(Item* items, std::size_t count) {
    if (!is_long(count)) return std::allocator<Item>().deallocate(items, count);
    ::operator delete (items, std::align_val_t{page});
  }

  template <class Other>
  operator LargePageAllocator<Other>() const {
    return {};
  }
  friend bool operator==(LargePageAllocator, LargePageAllocator) { return true; }

 private:
  static constexpr std::size_t page = 2 << 20;
  static bool is_long(std::size_t count) { return count * sizeof(Item) >= page / 8; }
};

/// For lists of a megabyte or two that are written all over at once. `room_for_pixels` does nothing for
/// those: a large page rarely happens to lie wholly inside them.
template <class Item>
using LargeList = std::vector<Item, LargePageAllocator<Item>>;

}  // namespace purnel
