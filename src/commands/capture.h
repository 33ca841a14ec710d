#pragma once

#include <filesystem>
#include <string_view>

#include "commands/arguments/command_syntax.h"

namespace purnel {

/// What a Skitch and a phone said to each other, out of a Bluetooth recording.
struct Capture {
  static constexpr std::string_view name = "capture";

  std::filesystem::path file;
  bool all = false;
  bool raw = false;

  void declare(CommandSyntax& syntax);
  int run() const;
};

}  // namespace purnel
