#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <variant>

#include "commands/arguments/command_syntax.h"

namespace purnel {

struct UsbList {
  static constexpr std::string_view name = "list";

  void declare(CommandSyntax& syntax);
  int run() const;
};

struct UsbSend {
  static constexpr std::string_view name = "send";

  std::filesystem::path input;
  std::optional<std::string> to;
  std::optional<std::string> format;
  bool eject = false;

  void declare(CommandSyntax& syntax);
  int run() const;
};

/// USB sticks, and machines that show up as one.
struct Usb {
  static constexpr std::string_view name = "usb";

  std::variant<UsbList, UsbSend> command;

  void declare(CommandSyntax& syntax);
  int run() const;
};

}  // namespace purnel
