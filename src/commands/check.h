#pragma once

#include <filesystem>
#include <string_view>

#include "commands/arguments/settings_args.h"

namespace purnel {

/// Tells by its exit status whether a design stays within what a machine and a cloth can take.
struct Check {
  static constexpr std::string_view name = "check";

  std::filesystem::path input;
  bool strict = false;
  SettingsArgs settings;

  void declare(CommandSyntax& syntax);
  int run() const;
};

}  // namespace purnel
