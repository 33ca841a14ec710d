/*
 * Turns machine stitches into short text and back, so that tests can state and compare them in
 * readable form; both ways share the letters SJTCE, whose order must be that of MachineStitchKind.
 */
#pragma once

#include <sstream>
#include <string>
#include <vector>

#include "formats/machine_stitch.h"

namespace purnel {

/// Commands as "J(-75,-13) S(-150,-25) T(0,0) C(0,0) E(0,0)".
inline std::string command_text(const std::vector<MachineStitch>& stitches) {
  std::string text;
  for (const MachineStitch& stitch : stitches) {
    if (!text.empty()) text += ' ';
    // The kind is the index into the letters: 0 gives S and 1 gives J.
    text += "SJTCE"[static_cast<std::size_t>(stitch.kind)];
    text += "(" + std::to_string(stitch.x) + "," + std::to_string(stitch.y) + ")";
  }
  return text;
}

inline std::vector<MachineStitch> commands(const std::string& text) {
  std::vector<MachineStitch> stitches;
  std::istringstream words(text);
  char kind, bracket, comma;
  std::int16_t x, y;
  // Blanks between the parts are skipped, and reading ends at the first command that does not fit
  // the pattern.
  while (words >> kind >> bracket >> x >> comma >> y >> bracket) {
    stitches.push_back({x, y, static_cast<MachineStitchKind>(std::string("SJTCE").find(kind))});
  }
  return stitches;
}

}  // namespace purnel
