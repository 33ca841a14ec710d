#include "base/huge_pages.h"

#include <sys/mman.h>

#include <cstdint>
#include <cstdlib>
#include <memory>

namespace purnel {

void prefer_huge_pages(void* start, std::size_t bytes) {
  if (std::align(huge_page, huge_page, start, bytes))
    ::madvise(start, bytes / huge_page * huge_page, MADV_HUGEPAGE);
}

/// The allocator doesn't tell which memory it will hand out next. So this takes a large block of it, marks
/// the pages and gives them back. The block's head, up to the first huge page, is never used or freed, and so
/// takes no memory.
void prefer_huge_pages() {
  constexpr std::size_t bytes = 12 * huge_page;
  thread_local void* block = std::malloc(huge_page + bytes);
  if (block == nullptr) return;
  std::size_t head = huge_page - reinterpret_cast<std::uintptr_t>(block) % huge_page;
  prefer_huge_pages(static_cast<char*>(block) + head, bytes);
  block = std::realloc(block, head);
}

}  // namespace purnel
