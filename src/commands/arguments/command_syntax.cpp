/*
 * Adds arguments to a command's syntax; `flag` builds on the private `add`, which both fills in
 * the names and derives the placeholder for the value.
 */
#include "commands/arguments/command_syntax.h"

namespace purnel {

Argument& CommandSyntax::flag(std::string argument, bool& field, std::string help) {
  Argument& added = add(Argument::Kind::Flag, std::move(argument), std::move(help));
  // Without a placeholder the help writes just `--name`.
  added.value.clear();
  added.store = [&field](std::string_view) { field = true; };
  return added;
}

Argument& CommandSyntax::add(Argument::Kind kind, std::string argument, std::string help) {
  // This reference holds only until another argument is added, as the vector may then move.
  Argument& added = arguments.emplace_back();
  added.kind = kind;
  added.help = std::move(help);
  for (char c : argument) {
    bool small = c >= 'a' && c <= 'z';
    // "min-stitch" becomes "MIN_STITCH".
    added.value += c == '-' ? '_' : small ? static_cast<char>(c - 'a' + 'A') : c;
  }
  added.name = std::move(argument);
  return added;
}

}  // namespace purnel
