// Shows what a machine file holds, run by run, or draws it.
//
//   machine_file rose.pes             every needle point, a line for each run
//   machine_file rose.pes rose.png    a picture (or an .svg)

#include <fmt/format.h>

#include <iostream>

#include "base/error.h"
#include "base/files/files.h"
#include "base/files/paths.h"
#include "formats/machine_design.h"
#include "output/preview.h"

using namespace purnel;

namespace {

// Reads one machine file and either lists its blocks, runs and needle points or draws them. The
// path's format chooses the reader, and main passes the resulting MachineDesign to print, or to
// draw when a second path is given. A failure thrown as Error, in reading or in writing, ends the
// program with code 1, wrong usage with 2.
void print(const MachineDesign& design) {
  fmt::print("\"{}\"\n", design.name);
  for (const std::string& warning : design.warnings) fmt::print("warning: {}\n", warning);
  for (std::size_t b = 0; b < design.blocks.size(); ++b) {
    const MachineColorBlock& block = design.blocks[b];
    MachineThread thread = block.thread.value_or(MachineThread{});
    fmt::print("\nblock {} {}{} {} {} {}\n", b + 1, hex_text(block.color),
               block.own_color ? "" : " (default)", thread.brand, thread.code, thread.name);
    for (const MachineRun& run : block.runs) {
      // A run of n points has n - 1 stitches, so a run must hold at least one point.
      fmt::print("{} {} stitches:", run.cut_before ? "  cut," : "     ", run.points.size() - 1);
      for (Point point : run.points) fmt::print(" {},{}", point.x, point.y);
      fmt::print("\n");
    }
  }
}

// Copies the blocks into a StitchedDesign, the type that the preview functions take.
void draw(const MachineDesign& machine_design, const std::filesystem::path& path) {
  StitchedDesign design;
  for (const MachineColorBlock& block : machine_design.blocks) {
    design.blocks.push_back({{}, block.color});
    for (const MachineRun& run : block.runs)
      design.blocks.back().runs.push_back({run.points, run.cut_before});
  }
  if (format_of(path) == "svg") {
    write_file(path, preview_svg(design, {}));
  } else {
    // Any format other than svg gets PNG bytes, whatever the path's extension.
    write_file(path, preview_png(design, {}, 1200));
  }
}

}  // namespace

int main(int count, char** arguments) {
  if (count < 2) {
    std::cerr << "usage: machine_file FILE [PICTURE]\n";
    return 2;
  }
  try {
    std::filesystem::path path = arguments[1];
    MachineDesign design = read_machine_file(read_file(path), format_of(path));
    if (count > 2) {
      draw(design, arguments[2]);
    } else {
      print(design);
    }
  } catch (const Error& error) {
    std::cerr << error_report(error) << "\n";
    return 1;
  }
}
