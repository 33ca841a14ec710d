#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/bytes.h"
#include "geom/point.h"
#include "params/colour.h"

namespace purnel {

/// A thread as a machine file names it; any of the texts may be empty.
struct MachineThread {
  std::string brand;
  std::string code;
  std::string name;
  friend bool operator==(const MachineThread&, const MachineThread&) = default;
};

/// Stitches without a gap, from the needle's place before the first one: two points or more.
struct MachineRun {
  Polyline points;          // 0.1 mm, x to the right, y down
  bool cut_before = false;  // the thread is cut on the way here
};

struct MachineColorBlock {
  std::vector<MachineRun> runs;
  std::optional<MachineThread> thread;
  bool own_color = false;  // the file gives the colour; else it is only there to tell the blocks apart
  Rgb color;
};

/// A design as it came out of a machine file: stitches by thread, and what seems wrong with the file.
struct MachineDesign {
  std::string name;
  std::vector<MachineColorBlock> blocks;  // none is without runs
  std::vector<std::string> warnings;      // whole sentences for the user
  bool from_machine_file = false;         // else it holds the rows of a photo
};

/// A file's format: what it says at its start that it is, whatever ending somebody gave it. EXP, JEF and CSE
/// say nothing there; theirs, as any other file's, is the extension.
std::string told_format(ByteView bytes, std::string_view extension);

/// Reads a machine file of any kind that Purnel knows, chosen by the extension. Damage that leaves
/// stitches to show becomes a warning; else it throws an `Error`. `inf` is what lies beside an EXP.
MachineDesign read_machine_file(ByteView bytes, std::string_view extension, ByteView inf = {});

}  // namespace purnel
