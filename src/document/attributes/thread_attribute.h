#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "formats/machine_design.h"
#include "params/colour.h"

namespace purnel {

/// The thread that a machine file named for a part of the design, as `data-purnel-thread` keeps it.
struct ThreadAttr {
  std::optional<Rgb> colour;  // none: the file didn't say
  std::optional<MachineThread> thread;
  friend bool operator==(const ThreadAttr&, const ThreadAttr&) = default;
};

/// "none", or "#rrggbb" and up to three texts, each led by ";". None when it is neither.
std::optional<ThreadAttr> parse_thread_attr(std::string_view text);

/// Without a colour the texts are not written; a ";" in the first two becomes ",".
std::string thread_attr_text(const ThreadAttr& attribute);

}  // namespace purnel
