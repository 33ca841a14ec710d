#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

#include "base/numbers.h"
#include "commands/arguments/values.h"

namespace purnel {

/// One thing that a command can be given, and the field that it goes to.
struct Argument {
  enum class Kind { Positional, Option, Flag };

  Kind kind = Kind::Option;
  std::string name;  // "min-stitch"
  std::string help;
  std::string value;    // how the help calls what stands after it: "MM"
  std::string initial;  // what counts when it isn't given, as a user would type it
  char short_name = 0;
  bool must_be_given = false;
  bool may_repeat = false;
  bool value_may_have_dash = false;  // "-45" is then its value and not an option
  std::string needed_option;
  std::function<void(std::string_view)> store;

  Argument& letter(char c) { return short_name = c, *this; }
  Argument& value_name(std::string text) { return value = std::move(text), *this; }
  Argument& required() { return must_be_given = true, *this; }
  Argument& needs(std::string option) { return needed_option = std::move(option), *this; }
  Argument& takes_negative() { return value_may_have_dash = true, *this; }
};

/// What the parser and the help know about a command. Commands fill one in from their `declare`.
struct CommandSyntax {
  std::string name;
  std::string about;
  std::vector<Argument> arguments;
  std::vector<CommandSyntax> commands;        // of which exactly one has to be given, when there are any
  std::function<void()> choose;               // called once all values are stored
  std::map<std::string, std::string> missed;  // options that users look for, and what there is instead

  template <class T>
  Argument& positional(std::string argument, T& field, std::string help = "") {
    return add(Argument::Kind::Positional, std::move(argument), field, std::move(help)).required();
  }

  /// `--argument VALUE`. A list field takes the option any number of times. What a number holds now is
  /// its default.
  template <class T>
  Argument& option(std::string argument, T& field, std::string help = "") {
    return add(Argument::Kind::Option, std::move(argument), field, std::move(help));
  }

  Argument& flag(std::string argument, bool& field, std::string help = "");

 private:
  Argument& add(Argument::Kind kind, std::string argument, std::string help);

  template <class T>
  Argument& add(Argument::Kind kind, std::string argument, T& field, std::string help) {
    Argument& added = add(kind, std::move(argument), std::move(help));
    if constexpr (std::is_arithmetic_v<T>) added.initial = plain_number_text(static_cast<double>(field));
    added.may_repeat = requires {
      field.emplace_back();
    };
    added.store = [&field](std::string_view text) { read_value(text, field); };
    return added;
  }
};

/// Adds every command that `chosen` can hold; after parsing it holds the one that was given.
template <class... Commands>
void add_commands(CommandSyntax& syntax, std::variant<Commands...>& chosen) {
  auto add = [&]<class Command>(std::type_identity<Command>) {
    auto command = std::make_shared<Command>();
    CommandSyntax& added = syntax.commands.emplace_back();
    added.name = Command::name;
    command->declare(added);
    added.choose = [command, &chosen] { chosen = std::move(*command); };
  };
  (add(std::type_identity<Commands>()), ...);
}

}  // namespace purnel
