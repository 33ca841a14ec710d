#pragma once

#include <string>
#include <vector>

#include "commands/arguments/command_syntax.h"

namespace purnel {

/// The way from the program to one of its commands: its first is the program itself.
using CommandPath = std::vector<const CommandSyntax*>;

/// "purnel wlan send".
std::string command_words(const CommandPath& path);

/// An argument as messages and the help write it: "--min-stitch <MM>", "<INPUT>".
std::string argument_text(const Argument& argument);

/// "Usage: purnel convert [OPTIONS] --out <OUT> <INPUT>".
std::string usage_line(const CommandPath& path);

/// All about the last command of `path`, ending in a line break.
std::string help_text(const CommandPath& path);

}  // namespace purnel
