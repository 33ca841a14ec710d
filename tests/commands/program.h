#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "support/temporary_folder.h"

namespace purnel {

/// What a finished run left behind.
struct ProgramRun {
  int status = 0;  // 128 and the signal's number when it crashed
  std::string output;
  std::string errors;
};

/// A folder of its own for one test, and `purnel` run inside it.
class Program {
 public:
  ProgramRun run(const std::vector<std::string>& arguments) const;
  /// A shell's line. It finds programs in the folder first, and `purnel`.
  ProgramRun run_line(const std::string& line) const;

  const std::filesystem::path& folder() const { return folder_.path(); }
  void write(const std::string& name, std::string_view text) const;
  std::string read(const std::string& name) const;
  bool has(const std::string& name) const { return std::filesystem::exists(folder() / name); }

 private:
  TemporaryFolder folder_;
};

}  // namespace purnel
