#include "commands/command_line.h"

#include "base/files/paths.h"
#include "commands/arguments/parser.h"

namespace purnel {

Command read_command(const std::vector<std::string>& arguments) {
  CommandSyntax program;
  program.name = arguments.empty() ? "purnel" : path_text(std::filesystem::path(arguments[0]).filename());
  program.about = "SVG → embroidery (PES, DST, Brother Skitch)";
  Command command;
  add_commands(program, command);
  std::vector<std::string> words(arguments.begin() + (arguments.empty() ? 0 : 1), arguments.end());
  parse_command_line(program, "purnel " PURNEL_VERSION, std::move(words));
  return command;
}

}  // namespace purnel
