/*
 * Reads a command line into the fields that the commands declared. `LineReader` first sorts the
 * words into a path of commands, values and strays, then answers requests for help or the version,
 * checks that nothing is missing or left over, and stores the values last. Whatever ends the
 * reading early is thrown as a `CommandLineAnswer` with the text to show. No field is touched
 * before the line has proved complete.
 */
#include "commands/arguments/parser.h"

#include <map>
#include <optional>

#include "base/error.h"
#include "commands/arguments/help.h"

namespace purnel {

namespace {

// The usage line and the hint are those of the last command in `path`, so callers pass the path to
// the command that the fault belongs to.
[[noreturn]] void refuse(const CommandPath& path, const std::string& message) {
  throw CommandLineAnswer{"error: " + message + "\n\n" + usage_line(path) +
                              "\n\nFor more information, try `" + command_words(path) + " --help`.\n",
                          true};
}

const CommandSyntax* find_command(const CommandSyntax& syntax, const std::string& name) {
  for (const CommandSyntax& command : syntax.commands) {
    if (command.name == name) return &command;
  }
  return nullptr;
}

/// The option that a word like "--hoop=100", "-ofile" or "--all" names.
const Argument* find_option(const CommandSyntax& syntax, const std::string& word) {
  for (const Argument& argument : syntax.arguments) {
    if (argument.kind == Argument::Kind::Positional) continue;
    // Only the first letter counts, and the rest of the word is left for `joined_value`. A lone
    // "-" names no option.
    if (argument.short_name && word.size() > 1 && word[0] == '-' && word[1] == argument.short_name) {
      return &argument;
    }
    // Without "=" the search gives `npos`, and the whole word is compared.
    if (word.substr(0, word.find('=')) == "--" + argument.name) return &argument;
  }
  return nullptr;
}

/// What stands in the same word as its option, behind "=" or a letter.
std::optional<std::string> joined_value(const std::string& word) {
  // Expects a word that `find_option` has matched. "--out=" gives an empty value, which is not the
  // same as none.
  if (word.starts_with("--")) {
    std::size_t equals = word.find('=');
    if (equals == std::string::npos) return std::nullopt;
    return word.substr(equals + 1);
  }
  if (word.size() == 2) return std::nullopt;
  // "-ofile" and "-o=file" both give "file".
  return word.substr(word[2] == '=' ? 3 : 2);
}

/// Sorts the words into commands and the values of their arguments, then stores those. Help that is asked for
/// comes before what is missing, and that before what is too much.
class LineReader {
 public:
  LineReader(const CommandSyntax& program, std::vector<std::string> words)
      : words_(std::move(words)), path_{&program} {}

  void read(const std::string& version) {
    sort_words();
    // Nothing followed a command that needs a subcommand, so its help is shown, but marked as an
    // error like a refusal.
    if (bare_ && !path_.back()->commands.empty()) throw CommandLineAnswer{help_text(path_), true};
    if (wants_version_) throw CommandLineAnswer{version + "\n", false};
    if (wants_help_) throw CommandLineAnswer{help_text(path_), false};
    require_complete();
    store_values();
    // The innermost first: a command takes the one inside it along.
    for (auto command = path_.rbegin(); command != path_.rend(); ++command) {
      if ((*command)->choose) (*command)->choose();
    }
  }

 private:
  void sort_words() {
    while (at_ < words_.size()) {
      // Moves on before the word is handled, so that `take_value` finds the following word at
      // `at_`.
      const std::string& word = words_[at_++];
      // What follows is positional, even words that begin with a dash.
      if (word == "--") {
        while (at_ < words_.size()) take_positional(words_[at_++]);
        return;
      }
      bare_ = false;
      if (word.size() > 1 && word[0] == '-') {
        take_option(word);
      } else if (path_.back()->commands.empty()) {
        take_positional(word);
      } else if (word == "help") {
        while (at_ < words_.size()) take_command(words_[at_++]);
        // The words after `help` have led down the path, as in "help wlan send". It answers at
        // once, without looking for missing arguments.
        throw CommandLineAnswer{help_text(path_), false};
      } else {
        take_command(word);
      }
    }
  }

  void take_command(const std::string& word) {
    const CommandSyntax* command = find_command(*path_.back(), word);
    if (!command) refuse(path_, "there is no command '" + word + "'");
    path_.push_back(command);
    // Starts afresh for the new command: the words before it don't count as something given to it.
    bare_ = true;
  }

  void take_positional(const std::string& word) {
    for (const Argument& argument : path_.back()->arguments) {
      // Each word goes to the first positional that has none yet. An empty list means that an
      // argument wasn't given.
      if (argument.kind == Argument::Kind::Positional && values_[&argument].empty()) {
        return values_[&argument].push_back(word);
      }
    }
    // Kept for `require_complete`, so that a request for help or a missing argument is dealt with
    // first.
    stray_.push_back(word);
  }

  void take_option(const std::string& word) {
    // Declared options come first, so a command may use `-h` or `-V` for its own. The search
    // covers the last command alone: options of an outer one have to stand before the subcommand's
    // name.
    if (const Argument* option = find_option(*path_.back(), word)) {
      values_[option].push_back(take_value(*option, word));
    } else if (word == "--help" || word == "-h") {
      // Merely noted, so an unknown option further on is still refused before the help appears.
      wants_help_ = true;
    } else if (path_.size() == 1 && (word == "--version" || word == "-V")) {
      wants_version_ = true;
    } else {
      // Looked up without a joined value: "--size=3" is found as "--size".
      auto missed = path_.back()->missed.find(word.substr(0, word.find('=')));
      refuse(path_, "unexpected argument '" + word + "'" +
                        (missed != path_.back()->missed.end() ? ": " + missed->second : ""));
    }
  }

  /// A word with a dash is no value unless it is joined to its option.
  std::string take_value(const Argument& option, const std::string& word) {
    std::optional<std::string> joined = joined_value(word);
    if (option.kind == Argument::Kind::Flag) {
      if (joined) refuse(path_, argument_text(option) + " takes no value");
      // The empty text still makes one entry in `values_`, which is how a flag counts as given.
      return {};
    }
    if (joined) return *joined;
    if (at_ < words_.size()) {
      const std::string& next = words_[at_];
      // A single "-" or an empty word is accepted as a value. "-45" is taken only by an option
      // that allows a dash, and otherwise leads to the refusal below.
      if (option.value_may_have_dash || next.size() < 2 || next[0] != '-') return words_[at_++];
    }
    refuse(path_, argument_text(option) + " needs a value");
  }

  void require_complete() {
    // Goes through the whole path from the program inwards, so a required option of an outer
    // command is asked for as well.
    for (const CommandSyntax* command : path_) {
      for (const Argument& argument : command->arguments) {
        std::string name =
            argument.kind == Argument::Kind::Positional ? argument.value : "--" + argument.name;
        if (values_[&argument].empty()) {
          if (argument.must_be_given) refuse(path_, name + " is required");
        } else if (!argument.needed_option.empty()) {
          std::string needed = "--" + argument.needed_option;
          // The needed option is looked up in the same command as the argument that needs it.
          if (values_[find_option(*command, needed)].empty()) refuse(path_, name + " requires " + needed);
        }
      }
    }
    // Reached when options were given but no subcommand; without those, `read` has already shown
    // the help.
    if (!path_.back()->commands.empty()) refuse(path_, "A subcommand is required");
    if (stray_.empty()) return;
    std::string message = stray_.size() == 1 ? "The following argument was not expected:"
                                             : "The following arguments were not expected:";
    for (const std::string& word : stray_) message += " " + word;
    refuse(path_, message + ". Put names with blanks in quotes.");
  }

  void store_values() {
    CommandPath here;
    for (const CommandSyntax* command : path_) {
      // Grows along with the loop, so that a refusal shows the usage of the command that owns the
      // argument and not of the innermost one.
      here.push_back(command);
      for (const Argument& argument : command->arguments) {
        const std::vector<std::string>& values = values_[&argument];
        // Flags are counted here too: one given twice is refused.
        if (values.size() > 1 && !argument.may_repeat) {
          refuse(here, argument_text(argument) + " can be given only once");
        }
        for (const std::string& value : values) {
          try {
            argument.store(value);
          } catch (const Error& fault) {
            refuse(here, "'" + value + "' for " + argument_text(argument) + ": " + fault.message());
          }
        }
      }
    }
  }

  std::vector<std::string> words_;
  std::size_t at_ = 0;
  CommandPath path_;
  std::map<const Argument*, std::vector<std::string>> values_;
  std::vector<std::string> stray_;
  bool bare_ = true;  // nothing stands behind the last command
  bool wants_help_ = false;
  bool wants_version_ = false;
};

}  // namespace

void parse_command_line(const CommandSyntax& program, const std::string& version,
                        std::vector<std::string> words) {
  LineReader(program, std::move(words)).read(version);
}

}  // namespace purnel
