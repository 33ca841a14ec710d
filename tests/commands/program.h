#pragma once

#include <filesystem>
#include <string>
#include <vector>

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
  Program();
  ~Program();
  Program(const Program&) = delete;
  Program& operator=(const Program&) = delete;

  ProgramRun run(const std::vector<std::string>& arguments) const;

  const std::filesystem::path& folder() const { return folder_; }
  void write(const std::string& name, std::string_view text) const;
  std::string read(const std::string& name) const;
  bool has(const std::string& name) const { return std::filesystem::exists(folder_ / name); }

 private:
  std::filesystem::path folder_;
};

}  // namespace purnel
