#pragma once

#include <fmt/core.h>

#include <filesystem>
#include <string_view>

#include "base/error.h"
#include "base/files/files.h"

namespace purnel {

/// The whole `main` of `tool OUT_FOLDER FILE...`: the text that `redraw(file)` gives goes into the folder
/// under the file's name. Where that fails, it prints why and goes on with the next file.
template <class Redraw>
int redraw_each(std::string_view tool, int count, char** arguments, Redraw redraw) {
  if (count < 3) {
    fmt::print(stderr, "usage: {} OUT_FOLDER FILE...\n", tool);
    return 2;
  }
  std::filesystem::path folder = arguments[1];
  std::filesystem::create_directories(folder);
  for (int i = 2; i < count; ++i) {
    std::filesystem::path file = arguments[i];
    try {
      write_file(folder / file.filename(), redraw(file));
    } catch (const Error& error) {
      fmt::print("failed\t{}\t{}\n", error_report(error), file.string());
    }
  }
  return 0;
}

}  // namespace purnel
