#pragma once

#include <string>
#include <string_view>

#include "base/bytes.h"
#include "design/stitched_design.h"
#include "output/worksheet.h"

namespace purnel {

/// The formats of a bundle in their order, and the machines that read them.
struct BundleFormat {
  std::string_view extension;
  std::string_view machines;
};
inline constexpr BundleFormat bundle_formats[] = {{"pes", "Brother, Baby Lock: PE800, PE900, Skitch USB"},
                                                  {"dst", "Tajima: most commercial machines"},
                                                  {"exp", "Melco, Bernina"},
                                                  {"jef", "Janome, Elna"},
                                                  {"vp3", "Husqvarna Viking, Pfaff"},
                                                  {"pec", "Brother, stitches only"}};

/// Tells someone who got a bundle which file goes to which machine, and the threads in their order.
std::string readme_text(const StitchedDesign& design, std::string_view stem, const WorksheetInput& about,
                        bool has_worksheet, bool has_picture);

/// Whether a file is a `readme_text` as it was written: one with notes added to it belongs to its user.
bool is_own_readme(ByteView bytes);

}  // namespace purnel
