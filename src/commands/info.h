#pragma once

#include <filesystem>
#include <string_view>

#include "commands/arguments/settings_args.h"

namespace purnel {

/// What a design would be like to sew, without writing a file.
struct Info {
  static constexpr std::string_view name = "info";

  std::filesystem::path input;
  SettingsArgs settings;

  void declare(CommandSyntax& syntax);
  int run() const;
};

}  // namespace purnel
