#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "params/colour.h"
#include "params/threads/colour_difference.h"

namespace purnel {

/// A thread as its maker lists it.
struct ThreadColour {
  std::string code;  // the catalogue's; may be empty
  std::string name;
  Rgb colour;
  Lab lab;
};

/// One maker's range of threads.
struct ThreadChart {
  std::string id;
  std::string brand;
  std::string line;  // empty where the maker has one range only
  std::string name;  // brand and line
  std::vector<ThreadColour> threads;
};

/// All charts, in their fixed order, read from `threads/ID.txt`. One without such a file has no threads.
const std::vector<ThreadChart>& thread_charts();

/// The range in which the threads of a design are to be named.
struct ThreadRange {
  enum class Kind : std::uint8_t { Brother, Janome, Polyneon, Chart };
  Kind kind = Kind::Brother;
  std::uint8_t chart = 0;  // index into `thread_charts()`
};

/// A thread as the person at the machine looks for it. The texts live as long as the program.
struct ThreadMatch {
  std::string_view brand;
  std::string_view name;
  std::optional<std::string_view> code;
};

/// Where the nearest thread is looked for: the chart of `range`, or Brother's when that has no threads.
const ThreadChart& matching_chart(ThreadRange range);

/// The thread of exactly this colour in any range, that of `range` first; else the nearest one of its
/// `matching_chart`.
ThreadMatch thread_for_colour(ThreadRange range, Rgb colour);

}  // namespace purnel
