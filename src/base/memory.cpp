#include "base/memory.h"

#include <malloc.h>
#include <sys/resource.h>

#include <algorithm>
#include <new>

namespace purnel {

namespace {

thread_local bool was_refused = false;

[[noreturn]] void refuse_memory() {
  was_refused = true;
  throw std::bad_alloc();
}

}  // namespace

void keep_free_memory() {
  mallopt(M_TOP_PAD, 8 << 20);
  mallopt(M_TRIM_THRESHOLD, 128 << 20);
  mallopt(M_MMAP_THRESHOLD, 32 << 20);  // the pixels of large pictures still go back at once

  // Each thread's own heap claims so many addresses. Where they are limited, threads must share: one that is
  // refused a heap asks the system again for every single block.
  constexpr rlim_t addresses_for_a_heap = 128 << 20;
  rlimit addresses;
  if (::getrlimit(RLIMIT_AS, &addresses) == 0 && addresses.rlim_cur != RLIM_INFINITY)
    mallopt(M_ARENA_MAX,
            static_cast<int>(std::clamp<rlim_t>(addresses.rlim_cur / addresses_for_a_heap, 1, 1024)));
}

void call_minding_memory(const std::function<void()>& library) {
  [[maybe_unused]] static const std::new_handler before = std::set_new_handler(refuse_memory);
  was_refused = false;
  library();
  if (was_refused) throw std::bad_alloc();
}

}  // namespace purnel
