#pragma once

#include <array>
#include <cstdint>
#include <string_view>

namespace purnel {

/// How a stroke ends: flat at its last point, or half its width beyond.
enum class LineCap : std::uint8_t { Butt, Round, Square };

/// As `stroke-linecap` has them, in the same order.
inline constexpr std::array<std::string_view, 3> line_cap_names = {"butt", "round", "square"};

/// What a stroke's corners look like from outside.
enum class LineJoin : std::uint8_t { Miter, Round, Bevel };

/// As `stroke-linejoin` has them, in the same order.
inline constexpr std::array<std::string_view, 3> line_join_names = {"miter", "round", "bevel"};

/// A sharp corner that reaches farther from its vertex, in halves of the stroke's width, is cut off flat.
inline constexpr double default_miter_limit = 4;

/// What the pen leaves where a line starts, ends and turns.
struct PenMarks {
  LineCap start = LineCap::Butt;
  LineCap end = LineCap::Butt;
  LineJoin corners = LineJoin::Miter;
  double miter_limit = default_miter_limit;

  /// Where a line turns back on itself, only a round corner reaches beyond it.
  LineCap turn() const { return corners == LineJoin::Round ? LineCap::Round : LineCap::Butt; }
};

}  // namespace purnel
