#include "platform/large_pages.h"

#include <sys/mman.h>

#include <memory>

namespace purnel {

void prefer_large_pages(void* start, std::size_t bytes) {
  constexpr std::size_t large_page = 2 << 20;
  if (std::align(large_page, large_page, start, bytes))
    madvise(start, bytes / large_page * large_page, MADV_HUGEPAGE);
}

}  // namespace purnel
