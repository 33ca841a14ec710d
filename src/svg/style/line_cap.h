#pragma once

#include <array>
#include <cstdint>
#include <string_view>

namespace purnel {

/// How a stroke ends: flat at its last point, or half its width beyond.
enum class LineCap : std::uint8_t { Butt, Round, Square };

/// As `stroke-linecap` has them, in the same order.
inline constexpr std::array<std::string_view, 3> line_cap_names = {"butt", "round", "square"};

}  // namespace purnel
