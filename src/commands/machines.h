#pragma once

#include <string_view>

#include "commands/arguments/command_spec.h"

namespace purnel {

/// The machines that `--machine` knows.
struct Machines {
  static constexpr std::string_view name = "machines";

  void declare(CommandSpec& spec);
  int run() const;
};

}  // namespace purnel
