#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "commands/arguments/command_syntax.h"

namespace purnel {

/// What the commands that sew a design can be told about its stitches, over what the design's file and
/// its machine say.
struct SettingsArgs {
  std::optional<std::string> fabric;
  std::optional<std::string> machine;
  std::optional<double> min_stitch;  // mm
  std::optional<std::string> lock;
  std::optional<std::filesystem::path> limits;
  std::optional<double> narrow_satin;  // mm
  bool hat = false;
  bool over_sewn = false;
  bool keep_overlaps = false;
  std::vector<std::string> set;

  void declare(CommandSyntax& syntax);
};

}  // namespace purnel
