#pragma once

#include <string_view>

#include "commands/arguments/command_syntax.h"

namespace purnel {

/// The cloths that `--fabric` knows.
struct Fabrics {
  static constexpr std::string_view name = "fabrics";

  void declare(CommandSyntax& syntax);
  int run() const;
};

}  // namespace purnel
