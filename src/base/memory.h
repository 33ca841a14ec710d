#pragma once

#include <functional>

// How is memory had from the system, and what if there is none? A run is over in a moment, and would spend
// much of it on getting pages and handing them back: the first function is only about speed.

namespace purnel {

/// From now on memory is fetched from the system in large pieces and kept when it is freed.
void keep_free_memory();

/// Calls a library that catches `std::bad_alloc` and goes on, and throws that again: what the library gave
/// would pass for a result.
void call_minding_memory(const std::function<void()>& library);

}  // namespace purnel
