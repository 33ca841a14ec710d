// Prints what Purnel will sew of a drawing: one line for each object, with the settings it ends up with.
//
// usage: objects DRAWING.svg [PICTURE.svg]
//
// The picture shows the objects as they were read, on the page of the drawing: laid beside the drawing it
// tells what was misunderstood.

#include <fmt/format.h>

#include <cstdio>
#include <string>

#include "base/error.h"
#include "base/files/files.h"
#include "document/document.h"
#include "document/object_labels.h"
#include "document/reading/flatten.h"
#include "document/reading/objects.h"
#include "params/text/settings_text.h"
#include "path_data.h"

using namespace purnel;

namespace {

// Loads a drawing as a Document and reports the objects in it. First print_objects lists them with
// their sizes in mm, settings and notes; then, if a second path was given, picture_of draws the
// same objects as plain SVG paths. Both read the one loaded Document, so the list and the picture
// agree.
std::string picture_of(const Document& document) {
  Point size = parsed_tree(document)->page_size() * units_per_pixel;
  // The objects' coordinates start at the document's centre, so the page's corner lies at minus
  // that centre. Starting the view there puts the picture on the page as the drawing has it.
  std::string text = fmt::format("<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"{} {} {} {}\">\n",
                                 -document.center.x, -document.center.y, size.x, size.y);
  for (const DesignObject& object : document.objects) {
    const ObjectOutline& outline = object.outline;
    std::string data;
    for (const Ring& ring : outline.rings) data += path_data(ring, true);
    for (const LinePath& line : outline.lines) data += path_data(line.points, line.closed);
    std::string colour = hex_text(object.thread_rgb);
    // Areas are filled by their own rule, since the same rings can show a hole under evenodd and
    // none under nonzero. Other objects are lines and are stroked with the outline's width.
    if (outline.is_area()) {
      const char* rule = outline.fill_rule == FillRule::EvenOdd ? "evenodd" : "nonzero";
      text += fmt::format("<path fill=\"{}\" fill-rule=\"{}\" d=\"{}\"/>\n", colour, rule, data);
    } else {
      text += fmt::format("<path fill=\"none\" stroke=\"{}\" stroke-width=\"{}\" d=\"{}\"/>\n", colour,
                          outline.width, data);
    }
  }
  return text + "</svg>\n";
}

void print_objects(const Document& document) {
  std::vector<std::string> labels = object_labels(document.objects);
  for (std::size_t i = 0; i < labels.size(); ++i) {
    const DesignObject& object = document.objects[i];
    // An object without an extent gets a default Box instead of stopping the list.
    Box box = extent_of({object}).value_or(Box{});
    // From units of 0.1 mm to mm.
    Point size = (box.max - box.min) / 10;
    std::string settings;
    for (const std::string& token : params_text(object.params)) settings += " " + token;
    fmt::print("{:<24} {:<24} {:7.1f} x {:<7.1f} {}{}\n", labels[i], object.id, size.x, size.y,
               hex_text(object.thread_rgb), settings);
  }
  for (const std::string& note : document.notes) fmt::print("note: {}\n", note);
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 2 || argc > 3) {
    fmt::print(stderr, "usage: objects DRAWING.svg [PICTURE.svg]\n");
    return 2;
  }
  try {
    Bytes bytes = read_file(argv[1]);
    Document document = document_from_svg(as_text(bytes), std::filesystem::path(argv[1]).stem().string());
    print_objects(document);
    // Written after the list, so the list is out even if writing fails.
    if (argc == 3) write_file(argv[2], picture_of(document));
  } catch (const Error& error) {
    fmt::print(stderr, "{}\n", error_report(error));
    return 1;
  }
  return 0;
}
