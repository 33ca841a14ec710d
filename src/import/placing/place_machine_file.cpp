#include <algorithm>
#include <string>

#include "base/error.h"
#include "base/text/unicode.h"
#include "document/attributes/id_words.h"
#include "document/markup/text_edits.h"
#include "formats/machine_design.h"
#include "import/place.h"
#include "import/stitch_svg.h"

namespace purnel {

namespace {

bool has_stitches(const MachineDesign& design) {
  return std::any_of(design.blocks.begin(), design.blocks.end(), [](const MachineColorBlock& block) {
    return std::any_of(block.runs.begin(), block.runs.end(),
                       [](const MachineRun& run) { return !run.points.empty(); });
  });
}

/// The words of a file's name, without those that would be read as settings.
std::vector<std::string> stem_name_words(std::string_view stem) {
  std::vector<std::string> words(1);
  while (!stem.empty()) {
    char32_t c = take_character(stem);
    if (is_letter_or_digit(c)) {
      push_character(words.back(), c);
    } else {
      words.emplace_back();
    }
  }
  std::erase_if(words, [](const std::string& word) { return word.empty() || is_settings_token(word); });
  return words;
}

std::string group_name(std::string_view stem) {
  std::vector<std::string> words = stem_name_words(stem);
  bool starts_with_letter = !words.empty() && !(words[0][0] >= '0' && words[0][0] <= '9');
  std::string name = starts_with_letter ? "" : "placed";
  for (const std::string& word : words) add_id_piece(name, word);
  return name;
}

}  // namespace

std::vector<std::size_t> place_file(Document& document, ByteView bytes, std::string_view extension,
                                    std::string_view stem, const AddOptions& options, ByteView inf) {
  MachineDesign design = read_machine_file(bytes, extension, inf);
  if (!has_stitches(design)) {
    throw Error("the " + to_upper(extension) + " file has no stitches in it");
  }
  std::string text = stitches_to_svg(design, group_name(stem));
  if (std::string_view shown = trim(stem); !shown.empty()) {
    XmlDocument xml = XmlDocument::parse(text);
    auto group = std::find_if(xml.nodes().begin(), xml.nodes().end(),
                              [](const XmlNode& node) { return node.name == "g"; });
    text = apply_text_edits(text, {attribute_insertion(*group, "data-purnel-name", shown)});
  }
  AddOptions as_they_stand = options;
  as_they_stand.keeps_grid = true;
  std::vector<std::size_t> places = add_svg(document, as_bytes(text), as_they_stand);
  document.notes.insert(document.notes.end(), design.warnings.begin(), design.warnings.end());
  return places;
}

}  // namespace purnel
