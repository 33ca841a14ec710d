#pragma once

#include <filesystem>

#include "base/bytes.h"
#include "commands/arguments/placement.h"
#include "design/stitched_design.h"
#include "document/document.h"

namespace purnel {

/// What `load_input` takes, for a command's help.
inline constexpr const char* input_help =
    "The design: an SVG drawing, sewn as large as it is on its page; a picture of a logo, sewn 80 mm wide, "
    "or smaller if the hoop is; or a machine file (PES, PEC, DST, EXP, JEF, VP3 or CSE)";

/// The whole file; an `Error` names it.
Bytes read_input(const std::filesystem::path& path);

/// The `.inf` beside an EXP, which has its colours; empty for other files and where none can be read.
Bytes read_inf_beside(const std::filesystem::path& path);

/// The design in a file: a drawing, a picture to trace, or stitches from a machine file. The extension
/// decides which, unless the file says that it is a machine's. A picture is made to fit in the hoop.
Document load_input(const std::filesystem::path& path, HoopSize hoop = {});

/// Puts a further file into the design and tells how many objects that added. It reads every object of the
/// design anew.
std::size_t place_input(Document& document, const Placement& placement, HoopSize hoop);

/// The stitches of a design as it stands. Tells the user when there are none.
StitchedDesign plan_design(const Document& document);

}  // namespace purnel
