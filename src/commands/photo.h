#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "commands/arguments/settings_args.h"
#include "params/machines/hoop.h"

namespace purnel {

/// A photo sewn in rows of one thread.
struct Photo {
  static constexpr std::string_view name = "photo";

  std::filesystem::path input;
  std::vector<std::filesystem::path> out;
  std::optional<double> width;  // mm
  double angle = 0;             // degrees
  double spacing = 1.6;         // mm
  double contrast = 0;
  bool dark_fabric = false;
  std::optional<std::string> thread;
  double density = 0.45;  // mm
  double gamma = 1;
  bool remove_background = false;
  double background_tolerance = 0.3;
  std::optional<HoopSize> hoop;
  SettingsArgs settings;

  void declare(CommandSyntax& syntax);
  int run() const;
};

}  // namespace purnel
