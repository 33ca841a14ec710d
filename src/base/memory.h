#pragma once

#include <functional>

// How is memory had from the system, and what if there is none? A run is over in a moment, and would spend
// much of it on getting pages and handing them back: the first function is only about speed.

namespace purnel {

/// From now on memory is fetched from the system in large pieces and kept when it is freed.
void keep_free_memory();

/// For a library that catches `std::bad_alloc` and goes on: calls it, and throws the error again afterwards.
/// What the library gave would otherwise pass for a whole result.
void call_minding_memory(const std::function<void()>& library);

}  // namespace purnel
