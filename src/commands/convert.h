#pragma once

#include <filesystem>
#include <optional>
#include <string_view>
#include <vector>

#include "commands/arguments/placement.h"
#include "commands/arguments/settings_args.h"

namespace purnel {

/// The main road: one drawing in, and whatever the names of the outputs ask for.
struct Convert {
  static constexpr std::string_view name = "convert";

  std::filesystem::path input;
  std::vector<std::filesystem::path> out;
  bool all = false;
  bool no_extras = false;
  std::optional<HoopSize> hoop;
  bool objects = false;
  std::vector<Placement> place;
  SettingsArgs settings;

  void declare(CommandSyntax& syntax);
  int run() const;
};

}  // namespace purnel
