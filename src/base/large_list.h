#pragma once

#include <cstddef>
#include <new>
#include <vector>

#include "base/huge_pages.h"

namespace purnel {

/// Gives long lists whole huge pages.
template <class Item>
struct HugePageAllocator {
  using value_type = Item;

  Item* allocate(std::size_t count) {
    if (!is_long(count)) return std::allocator<Item>().allocate(count);
    const std::size_t bytes = (count * sizeof(Item) + huge_page - 1) / huge_page * huge_page;
    void* start = ::operator new (bytes, std::align_val_t{huge_page});
    prefer_huge_pages(start, bytes);
    return static_cast<Item*>(start);
  }

  void deallocate(Item* items, std::size_t count) {
    if (!is_long(count)) return std::allocator<Item>().deallocate(items, count);
    ::operator delete (items, std::align_val_t{huge_page});
  }

  template <class Other>
  operator HugePageAllocator<Other>() const {
    return {};
  }
  friend bool operator==(HugePageAllocator, HugePageAllocator) { return true; }

 private:
  static bool is_long(std::size_t count) { return count * sizeof(Item) >= huge_page / 8; }
};

/// For lists of a megabyte or two that are written all over at once. `room_for_pixels` does nothing for
/// those: a huge page rarely happens to lie wholly inside them.
template <class Item>
using LargeList = std::vector<Item, HugePageAllocator<Item>>;

}  // namespace purnel
