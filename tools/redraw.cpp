// Reads drawings and writes what the program sees in them, as SVG: `redraw OUT_FOLDER FILE...` makes one
// file for each and prints how long reading took, the number of nodes and, where it failed, why.

#include <chrono>
#include <filesystem>
#include <iostream>

#include "base/error.h"
#include "base/files/files.h"
#include "document/markup/parse.h"
#include "svg/writer.h"

int main(int count, char** arguments) {
  if (count < 3) {
    std::cerr << "usage: redraw OUT_FOLDER FILE...\n";
    return 2;
  }
  std::filesystem::path folder = arguments[1];
  std::filesystem::create_directories(folder);
  for (int i = 2; i < count; ++i) {
    std::filesystem::path file = arguments[i];
    try {
      purnel::Bytes bytes = purnel::read_file(file);
      auto start = std::chrono::steady_clock::now();
      std::shared_ptr<const purnel::SvgTree> tree = purnel::parse_svg_tree(bytes);
      std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
      std::cout << taken.count() << '\t' << tree->nodes().size() << '\t' << file.string() << '\n';
      purnel::write_file(folder / file.filename(), purnel::svg_text(*tree));
    } catch (const purnel::Error& error) {
      std::cout << "failed\t" << purnel::error_report(error) << '\t' << file.string() << '\n';
    }
  }
}
