#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "base/numbers.h"
#include "base/text/unicode.h"

namespace purnel {

/// The numbers of a text that holds nothing else but any of the `separators`; none when it does.
inline std::optional<std::vector<double>> parse_number_list(std::string_view text,
                                                            std::string_view separators) {
  std::vector<double> numbers;
  for (std::string_view word : split_at_any(text, separators)) {
    if (word.empty()) continue;
    std::optional<double> number = parse_number(word);
    if (!number) return std::nullopt;
    numbers.push_back(*number);
  }
  return numbers;
}

}  // namespace purnel
