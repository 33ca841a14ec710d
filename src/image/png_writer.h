#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>

#include "base/bytes.h"

namespace purnel {

/// A picture as a PNG file. `fill_row(y, row)` gives its rows from the top, four bytes a pixel: red, green,
/// blue and how opaque it is. Packed for speed: drawings of few colours get small all the same.
Bytes png_bytes(std::size_t width, std::size_t height,
                const std::function<void(std::size_t, std::uint8_t*)>& fill_row);

}  // namespace purnel
