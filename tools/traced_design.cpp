// Prints the SVG design that a picture becomes, as it is before any stitch is made.
//
//   traced_design PICTURE [centre_lines] [region_mode] [keep_white] [COLOUR_COUNT]

#include <fmt/core.h>

#include "base/error.h"
#include "base/files/files.h"
#include "base/huge_pages.h"
#include "base/memory.h"
#include "base/numbers.h"
#include "import/trace.h"

using namespace purnel;

// Turns the command words into trace settings, traces the picture in one call and prints the SVG
// to standard output. The summary and errors go to standard error, so redirected output holds only
// the SVG.
int main(int count, char** arguments) try {
  // The span below starts at arguments + 2, so it needs a count of at least 2; at exactly 2 it is
  // empty and the default settings stand.
  if (count < 2)
    throw Error("usage: traced_design PICTURE [centre_lines] [region_mode] [keep_white] [COLOUR_COUNT]");
  keep_free_memory();
  prefer_huge_pages();
  TraceSettings settings;
  for (std::string_view word : std::span(arguments + 2, arguments + count)) {
    if (word == "centre_lines") {
      settings.centre_lines = true;
    } else if (word == "region_mode") {
      settings.region_mode = true;
    } else if (word == "keep_white") {
      // The word is the reverse of the setting, so giving it clears the flag.
      settings.white_background = false;
    } else if (const auto colours = parse_whole<std::uint32_t>(word)) {
      // The last number wins: "8 12" leaves 12.
      settings.colour_count = *colours;
    } else {
      throw Error(fmt::format("unknown setting '{}'", word));
    }
  }
  const TracedDesign design = trace_image_file(read_file(arguments[1]), settings);
  fmt::print("{}", design.svg);
  fmt::print(stderr, "{}: {} colours, {} regions, {} lines\n", design.style, design.colours.size(),
             design.regions, design.lines);
} catch (const Error& error) {
  fmt::print(stderr, "{}\n", error_report(error));
  return 1;
}
