#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "design/stitched_design.h"
#include "document/document.h"
#include "output/lowering.h"

namespace purnel {

/// Commands of a machine file that follow each other and belong to one object, or to none. Commands are
/// numbered from 0; stitches have a count of their own.
struct CommandRange {
  std::optional<std::size_t> object;
  std::size_t first = 0;
  std::size_t last = 0;
  std::optional<std::size_t> first_stitch;
  std::optional<std::size_t> last_stitch;
  Point at;  // of the first command, in 0.1 mm
};

/// None when files with this extension hold no such commands.
std::optional<std::vector<CommandRange>> object_command_ranges(const StitchedDesign& design,
                                                               std::string_view extension,
                                                               const WriterOptions& options);

/// The map that tells other programs which object each command of a machine file sews, as JSON. None when
/// files with this extension hold no such commands.
std::optional<std::string> objects_json(const Document& document, const StitchedDesign& design,
                                        std::string_view extension, std::string_view file_name);

}  // namespace purnel
