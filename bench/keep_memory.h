#pragma once

#include "base/huge_pages.h"
#include "base/memory.h"

/// Included by a benchmark, makes it treat memory as the program does.
inline const bool keeps_memory = (purnel::keep_free_memory(), purnel::prefer_huge_pages(), true);
