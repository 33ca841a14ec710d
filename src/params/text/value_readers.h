#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "params/params.h"

namespace purnel {

// The structured values of the settings grammar: what stands after the "=". Each reader gives nothing for
// a bad text, and one bad item makes the whole text bad unless said otherwise.

/// A finite number above 0.
std::optional<double> parse_positive(std::string_view text);

/// "center+edge", "c|z"; "none" is the empty set.
std::optional<SatinUnderlayFlags> parse_satin_underlay(std::string_view text);

/// "walk+rows"; "none" is the empty set.
std::optional<FillUnderlayFlags> parse_fill_underlay(std::string_view text);

/// "2+3": two different path numbers, counted from 1.
std::optional<std::pair<std::uint32_t, std::uint32_t>> parse_rails_pair(std::string_view text);

/// "2:3.5", both above 0.
std::optional<std::pair<double, double>> parse_tile_pair(std::string_view text);

/// "X:Y+X:Y+…"; a point with handles is "X:Y:INX:INY:OUTX:OUTY". No number beyond ±10000.
std::optional<std::vector<LinePoint>> parse_point_list(std::string_view text, std::size_t most_points);

/// A point list of 2 to 64 points.
std::optional<std::vector<LinePoint>> parse_guide(std::string_view text);

/// "X:Y+X:Y/X:Y+…": lines, of which single points are dropped.
std::optional<std::vector<Polyline>> parse_motif(std::string_view text);

/// "RRGGBB:WIDTH+…", at most 256 stripes.
std::optional<std::vector<std::pair<Rgb, double>>> parse_sett(std::string_view text);

/// "RRGGBB+RRGGBB+…".
std::optional<std::vector<Rgb>> parse_colors(std::string_view text);

/// "3t+5j": letters by number, each with how the thread goes on from it. Bad items are passed over.
std::optional<std::vector<std::pair<std::uint64_t, LetterJoin>>> parse_letters(std::string_view text);

}  // namespace purnel
