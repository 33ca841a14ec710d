#pragma once

#include <malloc.h>

/// Included by a benchmark, keeps freed memory in the process. Otherwise every round hands it back to the
/// system and the next one waits for it again, which no run of Purnel does.
inline const bool keeps_memory =
    mallopt(M_TRIM_THRESHOLD, 1 << 30) == 1 && mallopt(M_MMAP_THRESHOLD, 32 << 20) == 1;
