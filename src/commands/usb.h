#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <variant>

#include "commands/arguments/command_spec.h"

namespace purnel {

struct UsbList {
  static constexpr std::string_view name = "list";

  void declare(CommandSpec& spec);
  int run() const;
};

struct UsbSend {
  static constexpr std::string_view name = "send";

  std::filesystem::path input;
  std::optional<std::string> to;
  std::optional<std::string> format;
  bool eject = false;

  void declare(CommandSpec& spec);
  int run() const;
};

/// USB sticks, and machines that show up as one.
struct Usb {
  static constexpr std::string_view name = "usb";

  std::variant<UsbList, UsbSend> command;

  void declare(CommandSpec& spec);
  int run() const;
};

}  // namespace purnel
