#include "platform/free_memory.h"

#include <malloc.h>

namespace purnel {

void keep_free_memory() {
  mallopt(M_TOP_PAD, 8 << 20);
  mallopt(M_TRIM_THRESHOLD, 128 << 20);
  mallopt(M_MMAP_THRESHOLD, 32 << 20);  // the pixels of large pictures still go back at once
}

}  // namespace purnel
