#include "commands/arguments/parser.h"

#include <CLI/CLI.hpp>
#include <algorithm>
#include <map>

#include "base/error.h"
#include "commands/arguments/help.h"

namespace purnel {

namespace {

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
    if (argument.short_name && word.size() > 1 && word[0] == '-' && word[1] == argument.short_name) {
      return &argument;
    }
    if (word.substr(0, word.find('=')) == "--" + argument.name) return &argument;
  }
  return nullptr;
}

/// What stands in the same word as its option, behind "=" or a letter.
std::optional<std::string> joined_value(const std::string& word) {
  if (word.starts_with("--")) {
    std::size_t equals = word.find('=');
    if (equals == std::string::npos) return std::nullopt;
    return word.substr(equals + 1);
  }
  if (word.size() == 2) return std::nullopt;
  return word.substr(word[2] == '=' ? 3 : 2);
}

/// Walks over the words once before the library does, to settle what it sees otherwise than we do: a
/// word with a dash is no value unless it is joined to its option, and `help` is a command everywhere.
class WordReader {
 public:
  WordReader(const CommandSyntax& program, std::vector<std::string> words) : words_(std::move(words)) {
    path_.push_back(&program);
  }

  std::vector<std::string> read() {
    while (at_ < words_.size()) {
      std::string word = words_[at_++];
      if (word == "--") {
        plain_.insert(plain_.end(), words_.begin() + static_cast<std::ptrdiff_t>(at_), words_.end());
        at_ = words_.size();
      } else if (word.size() > 1 && word[0] == '-') {
        take_option(std::move(word));
      } else {
        take_word(std::move(word));
      }
    }
    if (bare_ && !path_.back()->commands.empty()) throw CommandLineAnswer{help_text(path_), true};
    // Behind "--" the library takes every word as it stands; elsewhere "++" means something to it.
    if (!plain_.empty()) read_.push_back("--");
    read_.insert(read_.end(), plain_.begin(), plain_.end());
    return std::move(read_);
  }

 private:
  void take_word(std::string word) {
    const CommandSyntax& here = *path_.back();
    if (!here.commands.empty() && word == "help") answer_help();
    bare_ = false;
    if (const CommandSyntax* command = find_command(here, word)) {
      path_.push_back(command);
      bare_ = true;
      read_.push_back(std::move(word));
    } else if (here.commands.empty()) {
      plain_.push_back(std::move(word));
    } else {
      refuse(path_, "there is no command '" + word + "'");
    }
  }

  void take_option(std::string word) {
    bare_ = false;
    const Argument* option = find_option(*path_.back(), word);
    if (!option) {
      if (word != "--help" && word != "-h" && !(path_.size() == 1 && (word == "--version" || word == "-V"))) {
        refuse(path_, "unexpected argument '" + word + "'");
      }
      read_.push_back(std::move(word));
      return;
    }
    std::optional<std::string> value = joined_value(word);
    if (option->kind == Argument::Kind::Flag) {
      if (value) refuse(path_, argument_text(*option) + " takes no value");
      read_.push_back(std::move(word));
      return;
    }
    if (!value && at_ < words_.size()) {
      const std::string& next = words_[at_];
      if (option->value_may_have_dash || next.size() < 2 || next[0] != '-') value = words_[at_++];
    }
    if (!value) refuse(path_, argument_text(*option) + " needs a value");
    read_.push_back("--" + option->name);
    read_.push_back(std::move(*value));
  }

  [[noreturn]] void answer_help() {
    for (; at_ < words_.size(); ++at_) {
      const CommandSyntax* command = find_command(*path_.back(), words_[at_]);
      if (!command) refuse(path_, "there is no command '" + words_[at_] + "'");
      path_.push_back(command);
    }
    throw CommandLineAnswer{help_text(path_), false};
  }

  std::vector<std::string> words_;
  std::size_t at_ = 0;
  std::vector<std::string> read_;   // commands and options
  std::vector<std::string> plain_;  // what stands between them
  CommandPath path_;
  bool bare_ = true;  // nothing stands behind the last command
};

/// The library's picture of the commands.
class Library {
 public:
  explicit Library(const CommandSyntax& program) : program_(program) {
    app_.set_version_flag("-V,--version");
    add(app_, program);
  }

  /// The commands that were given, from the program down.
  CommandPath parse(std::vector<std::string> words, const std::string& version) {
    std::reverse(words.begin(), words.end());
    try {
      app_.parse(std::move(words));
    } catch (const CLI::CallForHelp&) {
      throw CommandLineAnswer{help_text(given()), false};
    } catch (const CLI::CallForVersion&) {
      throw CommandLineAnswer{version + "\n", false};
    } catch (const CLI::ParseError& fault) {
      refuse(given(), fault.what());
    }
    return given();
  }

  const std::vector<std::string>& values(const Argument& argument) const {
    return options_.at(&argument)->results();
  }

 private:
  void add(CLI::App& app, const CommandSyntax& syntax) {
    for (const Argument& argument : syntax.arguments) {
      CLI::Option* option = nullptr;
      if (argument.kind == Argument::Kind::Flag) {
        option = app.add_flag("--" + argument.name);
      } else {
        bool positional = argument.kind == Argument::Kind::Positional;
        option = app.add_option(positional ? argument.value : "--" + argument.name);
      }
      option->required(argument.must_be_given)->multi_option_policy(CLI::MultiOptionPolicy::TakeAll);
      if (!argument.needed_option.empty()) option->needs(app.get_option("--" + argument.needed_option));
      options_[&argument] = option;
    }
    for (const CommandSyntax& command : syntax.commands) add(*app.add_subcommand(command.name), command);
    if (!syntax.commands.empty()) app.require_subcommand(1);
  }

  CommandPath given() const {
    CommandPath path{&program_};
    for (const CLI::App* app = &app_; !app->get_subcommands().empty();) {
      app = app->get_subcommands().front();
      path.push_back(find_command(*path.back(), app->get_name()));
    }
    return path;
  }

  const CommandSyntax& program_;
  CLI::App app_;
  std::map<const Argument*, CLI::Option*> options_;
};

}  // namespace

void parse_command_line(const CommandSyntax& program, const std::string& version,
                        std::vector<std::string> words) {
  Library library(program);
  CommandPath path = library.parse(WordReader(program, std::move(words)).read(), version);
  CommandPath here;
  for (const CommandSyntax* command : path) {
    here.push_back(command);
    for (const Argument& argument : command->arguments) {
      const std::vector<std::string>& values = library.values(argument);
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
  // The innermost first: a command takes the one inside it along.
  for (auto command = path.rbegin(); command != path.rend(); ++command) {
    if ((*command)->choose) (*command)->choose();
  }
}

}  // namespace purnel
