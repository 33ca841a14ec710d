#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "params/threads/threads.h"

namespace purnel {

// A thread chart is a text with one thread a line: its code, its name and its colour as RRGGBB, separated
// by tabs. Lines that begin with "#" and blank lines don't count.

struct ChartLine {
  std::string_view code;
  std::string_view name;
  Rgb colour;
};

std::optional<ChartLine> parse_chart_line(std::string_view line);

/// The thread lines of a chart, with their colours as they stand; lines that don't read are left out.
std::vector<ChartLine> parse_chart_lines(std::string_view text);

/// The threads of a chart, each with a colour of its own that no drawing program offers by itself: a round
/// colour in a design was hardly chosen for a thread, so no thread must match it exactly. Colours that
/// break this are moved by up to 8 in one channel.
std::vector<ThreadColour> parse_palette_text(std::string_view text);

/// Whether every channel is one of the values that people type and palettes offer.
bool is_round_colour(Rgb colour);

}  // namespace purnel
