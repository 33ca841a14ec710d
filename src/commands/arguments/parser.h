#pragma once

#include <string>
#include <vector>

#include "commands/arguments/command_syntax.h"

namespace purnel {

/// The command line has been answered and no command is to run: help that was asked for, or what is
/// wrong with the line.
struct CommandLineAnswer {
  std::string text;
  bool is_fault = false;
};

/// Reads `words`, which stand after the program's own name, into the fields that `program` and its
/// commands point to, and chooses the command. Throws a `CommandLineAnswer` when there is none to run;
/// `--version` is answered with `version`.
void parse_command_line(const CommandSyntax& program, const std::string& version,
                        std::vector<std::string> words);

}  // namespace purnel
