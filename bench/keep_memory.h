#pragma once

#include "platform/free_memory.h"

/// Included by a benchmark, makes it treat memory as the program does.
inline const bool keeps_memory = (purnel::keep_free_memory(), true);
