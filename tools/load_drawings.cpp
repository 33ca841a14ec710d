// Loads many drawings, one after the other, and prints for each how long it took, how many objects it gave
// and what went wrong; then the median and the slowest.
//
// usage: find FOLDER -name '*.svg' | load_drawings

#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <iostream>
#include <string>
#include <vector>

#include "base/error.h"
#include "base/files/files.h"
#include "document/document.h"

using namespace purnel;

int main() {
  std::vector<double> times;
  std::string path;
  while (std::getline(std::cin, path)) {
    std::string outcome;
    auto start = std::chrono::steady_clock::now();
    try {
      Bytes bytes = read_file(path);
      start = std::chrono::steady_clock::now();
      Document document = document_from_svg(as_text(bytes), path);
      outcome = fmt::format("{} objects", document.objects.size());
      for (const std::string& note : document.notes) outcome += "; " + note;
      for (const std::string& note : document.differences) outcome += "; " + note;
    } catch (const Error& error) {
      outcome = error.message();
      for (const std::string& cause : error.causes()) outcome += ": " + cause;
    }
    std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
    times.push_back(time.count());
    fmt::print("{:9.2f} ms  {}  {}\n", time.count(), path, outcome);
  }
  if (times.empty()) return 0;
  std::sort(times.begin(), times.end());
  fmt::print("{} drawings: median {:.2f} ms, slowest {:.2f} ms\n", times.size(), times[times.size() / 2],
             times.back());
}
