#include "document/editing/edit_lettering.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "base/error.h"
#include "base/text/unicode.h"
#include "document/attributes/lettering_ids.h"
#include "document/editing/find_object.h"
#include "document/editing/swap_text.h"
#include "document/lettering/layout.h"
#include "document/lettering/read_lettering.h"
#include "document/markup/elements.h"
#include "document/markup/svg_values.h"
#include "document/reading/reload.h"
#include "fonts/coverage.h"
#include "svg/style/css_selector.h"

namespace purnel {

namespace {

constexpr const char* nothing_drawn = "the font draws nothing for that text";

/// None for one that does nothing.
std::optional<std::string> transform_text(const Transform& t) {
  auto is_nothing = [](double number) { return std::abs(number) < 1e-9; };
  if (std::ranges::all_of(std::initializer_list<double>{t.a - 1, t.b, t.c, t.d - 1, t.e, t.f}, is_nothing))
    return std::nullopt;
  return matrix_text(t);
}

/// The layout puts the new scale in, so the old one has to go.
Transform transform_without_scale(const XmlDocument& xml, std::uint32_t element, const DesignObject& object) {
  const XmlAttribute* attribute = plain_attribute(xml.node(element), "transform");
  if (!attribute) return {};
  Transform transform = parse_transform_attr(attribute->value);
  std::optional<Lettering> old = read_lettering(xml, element, object);
  return old ? without_lettering_scale(transform, *old) : transform;
}

struct NewLayout {
  TextEdit edit;  // of the text, and of the guide before it
  std::uint64_t id_counter = 0;
};

/// None when the object has no `text` element that can be rewritten.
std::optional<NewLayout> new_layout(const Document& document, const DesignObject& object,
                                    const Lettering& lettering, const std::optional<Transform>& transform) {
  const XmlDocument& xml = document.tree->xml();
  std::uint32_t element = object.source.element;
  if (element == XmlNode::none) return std::nullopt;
  const XmlNode& text = xml.node(element);
  if (text.name != "text" || text.from_entity || object.id.empty()) return std::nullopt;

  const XmlNode* before = previous_element(xml, element);
  bool has_guide = before && before->name == "path" && id_of(*before).starts_with(lettering_guide_prefix) &&
                   !before->from_entity;
  std::uint64_t counter = document.id_counter + (has_guide ? 0 : 1);
  std::string guide_id =
      has_guide ? std::string(id_of(*before)) : lettering_guide_prefix + std::to_string(counter);
  std::string layout =
      layout_lettering(lettering, object.id, guide_id,
                       transform_text(transform ? *transform : transform_without_scale(xml, element, object)),
                       StyleGuard(xml));
  return NewLayout{
      {(has_guide ? *before : text).range.start, text.range.end, with_root_prefix(layout, xml.root())},
      counter};
}

void take_kind_and_colour(DesignObject& object, const Lettering& lettering) {
  if (lettering.kind) {
    object.params.kind = lettering.kind;
    object.unasked_kind.reset();
  }
  object.thread_rgb = object.svg_rgb = lettering.rgb;
  object.seen_rgb.reset();
}

bool font_has_all_letters(const Lettering& lettering) {
  return missing_characters(lettering.font, lettering.text).empty() &&
         missing_characters(lettering.font, apply_letter_case(lettering.letter_case, lettering.text)).empty();
}

/// The quick way, in which no other object is read again. False when the design doesn't allow it.
bool edit_in_place(Document& document, std::size_t index, const Lettering& lettering,
                   const std::optional<Transform>& transform) {
  if (!is_lettering(document, index) || !text_stands_alone(document, index) ||
      !font_has_all_letters(lettering))
    return false;
  std::optional<NewLayout> layout = new_layout(document, document.objects[index], lettering, transform);
  if (!layout) return false;
  SwapOutcome outcome = swap_text(document, index, layout->edit);
  if (outcome == SwapOutcome::NothingDrawn) throw Error(nothing_drawn);
  if (outcome == SwapOutcome::NeedsWholeDesign) return false;
  document.id_counter = layout->id_counter;
  take_kind_and_colour(document.objects[index], lettering);
  return true;
}

void edit_and_reload(Document& document, std::size_t index, const Lettering& lettering,
                     const std::optional<Transform>& transform) {
  const DesignObject& object = document.objects[synced_index(document, index)];
  std::optional<NewLayout> layout = new_layout(document, object, lettering, transform);
  if (!layout) throw Error("that object isn't lettering");
  Document edited = document;
  edited.id_counter = layout->id_counter;
  edit_source(edited, {layout->edit});
  std::optional<std::size_t> now = index_of(edited, object.uid);
  if (!now) throw Error(nothing_drawn);
  take_kind_and_colour(edited.objects[*now], lettering);
  document = std::move(edited);
}

}  // namespace

void edit_lettering(Document& document, std::size_t index, const Lettering& lettering,
                    const std::optional<Transform>& transform) {
  if (trim(lettering.text).empty()) throw Error("lettering can't be empty; delete the object instead");
  if (!edit_in_place(document, index, lettering, transform))
    edit_and_reload(document, index, lettering, transform);
}

}  // namespace purnel
