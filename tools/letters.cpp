// Writes the letters that the program would sew as plain paths on the drawing's own page, to be laid over a
// browser's picture of it: `letters OUT_FOLDER FILE...` makes one SVG file for each and prints its notes.

#include <fmt/core.h>

#include <filesystem>

#include "base/files/files.h"
#include "document/markup/parse.h"
#include "document/reading/objects.h"
#include "redraw_each.h"
#include "svg/text.h"

using namespace purnel;

namespace {

std::string letters_svg(const SvgTree& tree) {
  std::string svg = fmt::format("<svg xmlns='http://www.w3.org/2000/svg' width='{}' height='{}'>\n",
                                tree.page_size().x, tree.page_size().y);
  for (const SvgNode& node : tree.nodes()) {
    if (node.kind != SvgNode::Kind::Text) continue;
    for (const TextOutline& outline : node.text->outlines) {
      BezierPath path = bezier_path_from_commands(outline.commands, node.transform);
      if (node.text->elements[outline.element].fill)
        svg += "<path d='" + bezier_path_to_svg_data(path) + "'/>\n";
    }
  }
  return svg + "</svg>\n";
}

}  // namespace

int main(int count, char** arguments) {
  return redraw_each("letters", count, arguments, [](const std::filesystem::path& file) {
    std::shared_ptr<const SvgTree> tree = parse_svg_tree(read_file(file));
    for (const std::string& note : objects_from_tree(*tree).notes)
      fmt::print("{}: {}\n", file.string(), note);
    return letters_svg(*tree);
  });
}
