#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <variant>

#include "commands/arguments/command_syntax.h"

namespace purnel {

struct SkitchInfoCommand {
  static constexpr std::string_view name = "info";

  void declare(CommandSyntax& syntax);
};

struct SkitchStatusCommand {
  static constexpr std::string_view name = "status";

  void declare(CommandSyntax& syntax);
};

struct SkitchSettingsCommand {
  static constexpr std::string_view name = "settings";

  std::string label;
  std::optional<std::filesystem::path> log;

  void declare(CommandSyntax& syntax);
};

struct SkitchSendCommand {
  static constexpr std::string_view name = "send";

  std::filesystem::path input;
  bool trace = false;
  bool sew = false;

  void declare(CommandSyntax& syntax);
};

using SkitchCommand =
    std::variant<SkitchInfoCommand, SkitchStatusCommand, SkitchSettingsCommand, SkitchSendCommand>;

/// A Brother Skitch, spoken to over Bluetooth.
struct Skitch {
  static constexpr std::string_view name = "skitch";

  std::optional<std::string> machine_name;
  std::uint64_t scan = 10;  // seconds
  SkitchCommand command;

  void declare(CommandSyntax& syntax);
  int run() const;
};

}  // namespace purnel
