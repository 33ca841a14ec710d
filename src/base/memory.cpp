#include "base/memory.h"

#include <malloc.h>
#include <sys/mman.h>

#include <cstdint>
#include <cstdlib>

namespace purnel {

namespace {

constexpr std::size_t huge_page = 2 << 20;
constexpr std::size_t huge_pages_a_thread = 12;

}  // namespace

void keep_free_memory() {
  mallopt(M_TOP_PAD, 8 << 20);
  mallopt(M_TRIM_THRESHOLD, 128 << 20);
  mallopt(M_MMAP_THRESHOLD, 32 << 20);  // the pixels of large pictures still go back at once
}

/// The allocator doesn't tell where a thread's heap goes on, but a large block lies there. Its head, up to
/// where the first huge page begins, is never used or freed, and so takes no memory.
void prefer_huge_pages() {
  thread_local void* block = std::malloc((huge_pages_a_thread + 1) * huge_page);
  if (block == nullptr) return;
  std::size_t head = huge_page - reinterpret_cast<std::uintptr_t>(block) % huge_page;
  ::madvise(static_cast<char*>(block) + head, huge_pages_a_thread * huge_page, MADV_HUGEPAGE);
  block = std::realloc(block, head);
}

}  // namespace purnel
