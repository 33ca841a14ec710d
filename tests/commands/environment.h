#pragma once

#include <cstdlib>
#include <optional>
#include <string>

#include "commands/program.h"

namespace purnel {

/// Sets a variable for the programs that are started while it lives.
class EnvironmentVariable {
 public:
  EnvironmentVariable(const char* name, const std::string& value) : name_(name) {
    if (const char* before = std::getenv(name)) before_ = before;
    ::setenv(name, value.c_str(), 1);
  }
  ~EnvironmentVariable() { before_ ? ::setenv(name_, before_->c_str(), 1) : ::unsetenv(name_); }
  EnvironmentVariable(const EnvironmentVariable&) = delete;
  EnvironmentVariable& operator=(const EnvironmentVariable&) = delete;

 private:
  const char* name_;
  std::optional<std::string> before_;
};

/// While it lives, Purnel finds no other programs than the shell scripts given here.
class StandInPrograms {
 public:
  explicit StandInPrograms(const Program& program) : program_(program), path_("PATH", program.folder()) {}

  void add(const std::string& name, const std::string& script) const {
    program_.write(name, "#!/bin/sh\nPATH=/usr/bin:/bin\n" + script + "\n");
    std::filesystem::permissions(program_.folder() / name, std::filesystem::perms::owner_all);
  }

 private:
  const Program& program_;
  EnvironmentVariable path_;
};

}  // namespace purnel
