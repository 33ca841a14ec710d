/*
 * Writes the usage line and the help of a command from its `CommandSyntax`. The last command of
 * the path supplies the arguments and subcommands, and the whole path supplies the words before
 * them, so a path must not be empty. `help_text` collects positionals and options in separate
 * strings and joins them under their headings; descriptions go through `append_wrapped`.
 */
#include "commands/arguments/help.h"

#include <algorithm>
#include <string_view>

#include "base/text/unicode.h"

namespace purnel {

namespace {

constexpr std::size_t line_width = 80;

/// Appends `text` in lines of at most `line_width` characters, all but the first indented.
void append_wrapped(std::string& out, std::string_view text, std::size_t indent) {
  // The caller has already written the indent of the first line, so counting starts behind it.
  std::size_t column = indent;
  bool first = true;
  for (std::string_view word : split(text, ' ')) {
    std::size_t width = character_count(word);
    // The first word never wraps, and words aren't cut: one that is too long stands on a line of
    // its own. At column 74 a word of 5 still fits, while one of 6 goes to the next line.
    if (!first && column + 1 + width > line_width) {
      out += '\n';
      out.append(indent, ' ');
      column = indent;
    } else if (!first) {
      out += ' ';
      ++column;
    }
    out += word;
    column += width;
    first = false;
  }
  out += '\n';
}

/// Two columns: names, and what they mean.
void append_commands(std::string& out, const CommandSyntax& syntax) {
  std::vector<std::pair<std::string, std::string>> rows;
  for (const CommandSyntax& command : syntax.commands) rows.emplace_back(command.name, command.about);
  // The parser handles `help` itself, so it isn't among the declared commands and has to be added
  // here.
  rows.emplace_back("help", "Print this message or the help of the given command");
  std::size_t widest = 0;
  for (const auto& row : rows) widest = std::max(widest, row.first.size());
  out += "\nCommands:\n";
  for (const auto& [name, about] : rows) {
    out += "  " + name + std::string(widest + 2 - name.size(), ' ');
    // The indent is the 2 blanks in front, the widest name and 2 blanks between, so wrapped lines
    // start under the first.
    append_wrapped(out, about, widest + 4);
  }
}

void append_argument(std::string& out, const std::string& title, std::string text) {
  out += "  " + title + '\n';
  if (text.empty()) return;
  out.append(10, ' ');
  append_wrapped(out, text, 10);
}

std::string described(const Argument& argument) {
  if (argument.initial.empty()) return argument.help;
  return argument.help + " [default: " + argument.initial + "]";
}

}  // namespace

std::string command_words(const CommandPath& path) {
  std::string words;
  for (const CommandSyntax* command : path) words += (words.empty() ? "" : " ") + command->name;
  return words;
}

std::string argument_text(const Argument& argument) {
  if (argument.kind == Argument::Kind::Positional) return "<" + argument.value + ">";
  return "--" + argument.name + (argument.value.empty() ? "" : " <" + argument.value + ">");
}

// Options that may be left out shrink to one "[OPTIONS]". Required ones come before the
// positionals, in whatever order they were declared.
std::string usage_line(const CommandPath& path) {
  const CommandSyntax& syntax = *path.back();
  std::string positionals, required;
  bool optional = false;
  for (const Argument& argument : syntax.arguments) {
    if (argument.kind == Argument::Kind::Positional) {
      positionals += ' ' + argument_text(argument);
    } else if (argument.must_be_given) {
      required += ' ' + argument_text(argument);
    } else {
      optional = true;
    }
  }
  return "Usage: " + command_words(path) + (optional ? " [OPTIONS]" : "") + required + positionals +
         (syntax.commands.empty() ? "" : " <COMMAND>");
}

std::string help_text(const CommandPath& path) {
  const CommandSyntax& syntax = *path.back();
  std::string out;
  append_wrapped(out, syntax.about, 0);
  out += '\n' + usage_line(path) + '\n';
  if (!syntax.commands.empty()) append_commands(out, syntax);

  std::string positionals, options;
  for (const Argument& argument : syntax.arguments) {
    bool positional = argument.kind == Argument::Kind::Positional;
    // Four blanks take the place of "-o, ", which keeps the long names in one column.
    std::string lead = positional            ? ""
                       : argument.short_name ? std::string{'-', argument.short_name, ',', ' '}
                                             : "    ";
    append_argument(positional ? positionals : options, lead + argument_text(argument), described(argument));
  }
  if (!positionals.empty()) out += "\nArguments:\n" + positionals;
  // These two are understood by the parser without being declared. It takes the version option
  // only before any subcommand, so the help lists it only for the program itself.
  append_argument(options, "-h, --help", "Print help");
  if (path.size() == 1) append_argument(options, "-V, --version", "Print version");
  out += "\nOptions:\n" + options;
  return out;
}

}  // namespace purnel
