#pragma once

#include <string_view>

#include "commands/arguments/command_syntax.h"

namespace purnel {

/// The machines that `--machine` knows.
struct Machines {
  static constexpr std::string_view name = "machines";

  void declare(CommandSyntax& syntax);
  int run() const;
};

}  // namespace purnel
