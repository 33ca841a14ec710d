#pragma once

#include <cstddef>
#include <optional>
#include <string_view>
#include <vector>

#include "base/bytes.h"
#include "document/document.h"

namespace purnel {

/// Where something that is placed in a design goes, in mm.
struct AddOptions {
  Point offset;                 // of its centre from the design's, to the right and down
  std::optional<double> width;  // what it is scaled to; without these it keeps its size
  std::optional<double> height;

  /// What lies on whole 0.1 mm stays there, for which the centre gives way by half a unit at most. The
  /// stitches of machine files would otherwise be rounded, some up and some down.
  bool keeps_grid = false;
};

// What was in the design stays as it was, and what is placed looks and sews as it did in its own file. Both
// give the places of the new objects in `document.objects`, which come after all others.

/// Places a drawing (SVG, also gzip-compressed) as one new group.
std::vector<std::size_t> add_svg(Document& document, ByteView bytes, const AddOptions& options);

/// Places the stitches of a machine file as they stand, in a group named after the file. `stem` is the
/// file's name without its extension, and `inf` what lies beside an EXP. What is wrong with the file comes to
/// the document's notes.
std::vector<std::size_t> place_file(Document& document, ByteView bytes, std::string_view extension,
                                    std::string_view stem, const AddOptions& options, ByteView inf = {});

}  // namespace purnel
