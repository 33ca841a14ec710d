#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <variant>

#include "commands/arguments/command_syntax.h"

namespace purnel {

struct WlanFind {
  static constexpr std::string_view name = "find";

  std::optional<std::uint64_t> wait;  // seconds

  void declare(CommandSyntax& syntax);
  int run() const;
};

struct WlanInfo {
  static constexpr std::string_view name = "info";

  std::string host;

  void declare(CommandSyntax& syntax);
  int run() const;
};

struct WlanSend {
  static constexpr std::string_view name = "send";

  std::filesystem::path input;
  std::optional<std::string> to;

  void declare(CommandSyntax& syntax);
  int run() const;
};

/// Machines on the same network.
struct Wlan {
  static constexpr std::string_view name = "wlan";

  std::variant<WlanFind, WlanInfo, WlanSend> command;

  void declare(CommandSyntax& syntax);
  int run() const;
};

}  // namespace purnel
