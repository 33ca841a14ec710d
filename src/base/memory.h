#pragma once

// A run is over in a moment, and would spend much of it on getting pages from the system and handing them
// back. Only speed depends on what is set here.

namespace purnel {

/// From now on memory is fetched from the system in large pieces and kept when it is freed.
void keep_free_memory();

/// After that, once for each thread that is going to do much: its next megabytes come in huge pages, where
/// the system has them.
void prefer_huge_pages();

}  // namespace purnel
