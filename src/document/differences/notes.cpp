#include "document/differences/notes.h"

#include <algorithm>

#include "base/text/printable.h"
#include "base/text/unicode.h"
#include "document/differences/clipping.h"
#include "document/differences/see_through.h"
#include "document/markup/unique_ids.h"
#include "document/reading/inheritance.h"
#include "document/reading/text_objects.h"
#include "svg/text.h"

namespace purnel {

namespace {

/// Enough of it to find it by.
std::string quoted_start(std::string_view text) {
  return '"' + printable(abridged(text, 40)) + '"';
}

std::string quoted_words(const SvgText& text) {
  std::string words;
  for (char32_t c : text.characters) push_character(words, c);
  return quoted_start(trim(words));
}

/// Nothing for an object whose id doesn't stand in the user's file.
std::string as_example(const DesignObject& object) {
  if (object.id.empty() || generated_id_number(object.id) != 0) return "";
  return " (such as " + quoted_start(object.id) + ")";
}

bool loses_outline(const DesignObject& object, const SvgNode& node) {
  if (!node.text || !object.outline.is_area()) return false;
  if (apply_object_settings(*object.source.around, node.id).stroke.kind == StitchKind::Skip) return false;
  return std::ranges::any_of(sewn_elements(*node.text),
                             [](const TextElement* each) { return each->stroke.has_value(); });
}

bool overruns_path(const SvgNode& node) {
  return node.text && (node.text->bx ? node.text->bx->overruns_path : node.text->overruns_path);
}

bool lacks_path(const SvgText& text) {
  return std::ranges::any_of(text.elements, [](const TextElement& element) {
    return element.on_path && !(element.on_path->path->length() > 0);
  });
}

}  // namespace

void note_ignored_looks(const SvgTree& tree, std::span<const DesignObject> objects,
                        std::vector<std::string>& notes) {
  std::vector<const DesignObject*> sewn;
  for (const DesignObject& object : objects) {
    if (!is_switched_off(object.params)) sewn.push_back(&object);
  }
  std::ranges::stable_sort(sewn, {}, [](const DesignObject* object) { return object->source.node; });

  for (const DesignObject* object : sewn) {
    const SvgNode& node = tree.node(object->source.node);
    if (!loses_outline(*object, node)) continue;
    notes.push_back("The outline of filled text (such as " + quoted_words(*node.text) +
                    ") is left out. To sew it, turn the text into paths.");
    break;
  }
  if (const DesignObject* object = first_see_through(tree, sewn)) {
    notes.push_back("Shapes that are mostly see-through" + as_example(*object) +
                    " are sewn solid. Delete them, or paint them as they should look.");
  }
  if (const DesignObject* object = first_clipped(tree, sewn)) {
    notes.push_back("Shapes that a clip path or a mask would cut" + as_example(*object) +
                    " are sewn whole. Cut them to size in the drawing.");
  }
}

void note_overrun_paths(const SvgTree& tree, std::vector<std::string>& notes) {
  if (std::ranges::none_of(tree.nodes(), overruns_path)) return;
  for (const auto& [node, around] : drawn_paths(tree)) {
    if (!overruns_path(*node) || is_switched_off(apply_object_settings(*around, node->id).fill)) continue;
    notes.push_back(lacks_path(*node->text)
                        ? "The path that some text (such as " + quoted_words(*node->text) +
                              ") runs along isn't in the drawing, so that text is left out."
                        : "Letters past the ends of an arc or a path (as in " + quoted_words(*node->text) +
                              ") are left out. Make the text smaller, or its line longer.");
    return;
  }
}

}  // namespace purnel
