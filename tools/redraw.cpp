// Reads drawings and writes what the program sees in them, as SVG: `redraw OUT_FOLDER FILE...` makes one
// file for each and prints how long reading took, the number of nodes and, where it failed, why.

#include <fmt/core.h>

#include <chrono>
#include <filesystem>

#include "base/files/files.h"
#include "document/markup/parse.h"
#include "redraw_each.h"
#include "svg/writer.h"

using namespace purnel;

int main(int count, char** arguments) {
  return redraw_each("redraw", count, arguments, [](const std::filesystem::path& file) {
    Bytes bytes = read_file(file);
    auto start = std::chrono::steady_clock::now();
    std::shared_ptr<const SvgTree> tree = parse_svg_tree(bytes);
    std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
    fmt::print("{:g}\t{}\t{}\n", taken.count(), tree->nodes().size(), file.string());
    return svg_text(*tree);
  });
}
