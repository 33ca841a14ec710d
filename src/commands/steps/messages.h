#pragma once

#include <fmt/core.h>

#include <cstdio>
#include <string>
#include <utility>

namespace purnel {

/// Never throws for a stream that takes nothing.
void print_line(std::FILE* stream, std::string line);

/// A line on standard error: what happens, and what was found. When it can't be written, the run goes on all
/// the same: its files count.
template <class... Values>
void say(fmt::format_string<Values...> text, Values&&... values) {
  print_line(stderr, fmt::format(text, std::forward<Values>(values)...));
}

/// A line on standard output, which holds nothing but what a command was asked to list. When it can't be
/// written, the run fails at its end.
template <class... Values>
void list(fmt::format_string<Values...> text, Values&&... values) {
  print_line(stdout, fmt::format(text, std::forward<Values>(values)...));
}

}  // namespace purnel
