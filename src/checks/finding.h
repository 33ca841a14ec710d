#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "geom/point.h"

namespace purnel {

/// A note is advice, a warning marks what will sew badly, an error what can't be sewn as it stands.
enum class Severity : std::uint8_t { Note, Warning, Error };

/// "note", "warning" or "error".
std::string_view severity_name(Severity severity);

/// One thing that an experienced operator would say about a design before sewing it.
struct Finding {
  std::optional<std::size_t> object;  // none when it is about the whole design
  std::optional<Point> at;            // in the design's own coordinates
  std::string message;
  Severity severity = Severity::Note;
  bool is_left_out = false;  // nothing is sewn of the object, and the message tells why
};

}  // namespace purnel
