/*
 * Turns each text of a drawing into at most one object to sew, and gathers what the user should
 * hear about its fonts and letters. `read` first notes what is missing, then sends BX text to
 * `read_bx` and other text through `text_outline_rings`, whose rings become lines when all of them
 * run out and back, and an area otherwise. Both ways draw on one count of contours, so the limits
 * for a drawing hold only if one `TextObjects` reads all its texts, and `notes` is complete only
 * after the last of them. The free functions at the end keep nothing between calls.
 */
#include "document/reading/text_objects.h"

#include <algorithm>
#include <span>
#include <utility>

#include "base/text/printable.h"
#include "base/text/unicode.h"
#include "document/attributes/edited_path.h"
#include "document/reading/flatten.h"
#include "document/reading/inheritance.h"
#include "fonts/bx_library.h"
#include "fonts/coverage.h"
#include "svg/text.h"

namespace purnel {

namespace {

// A contour that comes back within 0.05 mm of the way that it went is a line.
constexpr double retracing_distance = 0.5;

// In units of 0.1 mm, so 0.8 mm, for text whose settings give no width.
constexpr double single_line_width = 8;

// Text is the one way to ask for much outline in few bytes. The work of sewing an object grows with the
// square of its contours; letters of 5 mm that fill a large hoop have about 1,500. Letters that are metres
// high have hundreds of points in each curve.
constexpr std::size_t most_contours_in_a_text = 2'000;
// Added up over the texts that one `TextObjects` reads, as are the points.
constexpr std::size_t most_contours = 10'000;
constexpr std::size_t most_points = 1'000'000;

// More would be no help in a message.
constexpr std::size_t most_fonts_named = 10;
constexpr std::size_t most_letters_shown = 20;

// Holds point i against point size - i, so the first point, where the way begins, has no partner.
// For A B C B the pairs are B with B, C with itself, and B with B. A ring that named A again at
// its end would pair B with A and fail. Rings of two points or fewer always pass.
bool retraces_itself(const Ring& ring) {
  for (std::size_t i = 1; i < ring.size(); ++i) {
    if (!(distance(ring[i], ring[ring.size() - i]) < retracing_distance)) return false;
  }
  return true;
}

bool needs_area(StitchKind kind) {
  using enum StitchKind;
  constexpr StitchKind kinds[] = {Fill, Contour, Applique, Meander, Ripple, Cross, Tartan, Motif};
  return std::ranges::find(kinds, kind) != std::end(kinds);
}

/// Font files hold only closed contours, so a single-line font draws each line out and back.
void make_single_lines(Shape rings, DesignObject& object) {
  object.outline.kind = ObjectOutline::Kind::Lines;
  // The setting is in mm and the outline in 0.1 mm: a width of 0.4 gives 4.
  object.outline.width = object.params.width ? 10 * *object.params.width : single_line_width;
  for (Ring& ring : rings) {
    // Keeps the way out, up to where it turns: A B C B has 4 points, and 4 / 2 + 1 = 3 leaves A B
    // C.
    ring.resize(ring.size() / 2 + 1);
    object.outline.lines.push_back({std::move(ring), false});
  }
  // A line encloses nothing that these kinds could cover. Only the object's own copy of the
  // settings changes.
  if (needs_area(kind_of(object.params))) object.params.kind = StitchKind::Run;
}

std::string quoted_list(const std::u32string& letters) {
  std::string list;
  for (char32_t c : letters) {
    list += list.empty() ? "\"" : ", \"";
    push_character(list, c);
    list += '"';
  }
  return list;
}

/// The rest of a sentence that begins with the font's name.
std::string why_unused(const MissingFont& font) {
  // A fault goes first, so a BX font that has one is told by its fault. Only a name that passes
  // both questions counts as not installed.
  if (std::optional<std::string> fault = font_library().fault(font.name))
    return "can't be used: " + *fault + "; its text is sewn in " + font.stand_in + ".";
  if (find_bx_font(font.name))
    return "is a BX font, which can't begin inside a text; its letters are sewn in another font. Make them a "
           "text of their own.";
  return "isn't installed; its text is sewn in " + font.stand_in + ".";
}

// Keeps the order in which things were first found. Once `most` are known, further ones are
// dropped.
template <class List>
void add_new(const List& found, List& known, std::size_t most) {
  for (const auto& each : found) {
    if (known.size() < most && std::ranges::find(known, each) == known.end()) known.push_back(each);
  }
}

}  // namespace

std::optional<DesignObject> TextObjects::read(const SvgNode& node, const Params& settings) {
  // Comes before the first return, so that a text that gives no object can still tell why. Missing
  // letters of a text that is switched off are no news, as it isn't sewn.
  if (!is_switched_off(settings)) remember_what_is_missing(*node.text);
  if (node.text->bx) return read_bx(node, settings);
  std::optional<Rgb> colour;
  Shape rings = text_outline_rings(node, colour);
  if (rings.empty()) return std::nullopt;
  // Waits until there are rings, since the note says that a box is sewn.
  if (!is_switched_off(settings)) add_new(node.text->boxed_letters, boxed_letters_, most_letters_shown);

  DesignObject object;
  object.is_text = true;
  object.params = settings;
  // Has a value here: rings come only from a filled outline, which sets the colour before it adds
  // any.
  object.svg_rgb = *colour;
  if (std::ranges::all_of(rings, retraces_itself)) {
    make_single_lines(std::move(rings), object);
  } else {
    // Two points enclose nothing. At least one ring stays, as the one that didn't retrace itself
    // has three points or more.
    std::erase_if(rings, [](const Ring& ring) { return ring.size() <= 2; });
    object.outline.rings = std::move(rings);
  }
  return object;
}

std::optional<DesignObject> TextObjects::read_bx(const SvgNode& node, const Params& settings) {
  const SvgText& text = *node.text;
  std::optional<BxTextOutlines> outlines = bx_letters_.bx_glyph_outlines(*text.bx, node.transform);
  if (!outlines || !admits(outlines->fill_rings.size())) {
    has_too_much_ = true;
    return std::nullopt;
  }
  contours_ += outlines->fill_rings.size();

  DesignObject object;
  // Where the text's own (0, 0) lands in the drawing, in the units of the outline.
  Point origin = node.transform({}) * units_per_pixel;
  object.edited = edited_path_from_rings(outlines->stitch_lines, {}, {}, origin);
  if (!object.edited) return std::nullopt;
  object.params = settings;
  object.outline.rings = std::move(outlines->fill_rings);
  // The list is gone after this line, but its pointers lead into `text.elements`, so the reference
  // stays good.
  const std::optional<SvgFill>& fill = sewn_elements(text).front()->fill;
  if (fill) object.svg_rgb = fill->paint.colour;
  return object;
}

// Asks without counting; the callers add to `contours_` once a text is accepted. After 9,000
// contours a text of 1,000 still fits, and one of 1,001 doesn't.
bool TextObjects::admits(std::size_t contours) const {
  return contours <= most_contours_in_a_text && contours_ + contours <= most_contours;
}

// Gives no rings both when nothing is filled and when there is too much; only the second sets
// `has_too_much_`. `colour` becomes that of the first outline with a fill.
Shape TextObjects::text_outline_rings(const SvgNode& node, std::optional<Rgb>& colour) {
  Shape rings;
  for (const TextOutline& outline : node.text->outlines) {
    const std::optional<SvgFill>& fill = node.text->elements[outline.element].fill;
    if (!fill) continue;
    if (!colour) colour = fill->paint.colour;
    // Contour by contour, so that too many points are noticed before they fill the memory.
    for (auto start = outline.commands.begin(), end = start; start != outline.commands.end(); start = end) {
      // The search begins one further on, because `start` is itself the Move of this contour.
      end = std::ranges::find(start + 1, outline.commands.end(), PathCommand::Kind::Move, &PathCommand::kind);
      for (LinePath& line : flatten_path({start, end}, node.transform)) {
        points_ += line.points.size();
        if (line.points.size() >= 2) rings.push_back(std::move(line.points));
      }
      // `contours_` doesn't have this text's rings yet, so `admits` gets all of them so far. A
      // text over the limit is dropped whole, but its points stay counted.
      if (points_ > most_points || !admits(rings.size())) {
        has_too_much_ = true;
        return {};
      }
    }
  }
  contours_ += rings.size();
  return rings;
}

void TextObjects::remember_what_is_missing(const SvgText& text) {
  // Makes an entry for the font even when it lacks nothing, which is why `notes` passes over empty
  // ones.
  if (text.bx) add_new(text.bx->missing, missing_bx_letters_[text.bx->font->name], most_letters_shown);
  auto has_fill = [&](const TextOutline& outline) { return text.elements[outline.element].fill.has_value(); };
  // One outline without a fill is enough, even if the rest of the text is sewn.
  if (!std::ranges::all_of(text.outlines, has_fill)) has_stroke_only_ = true;
  if (text.has_no_font) has_no_font_ = true;
  add_new(text.missing_letters, missing_letters_, most_letters_shown);
}

std::vector<std::string> TextObjects::notes() const {
  std::vector<std::string> notes;
  if (has_no_font_) notes.emplace_back("No font is installed, so text is left out.");
  auto font_lacks = [&](const std::u32string& letters, const char* outcome) {
    if (letters.empty()) return;
    notes.push_back("The text's font has no " + quoted_list(letters) + "; " + outcome +
                    ". Choose a font that has " + (letters.size() == 1 ? "it." : "them."));
  };
  font_lacks(boxed_letters_, "a box is sewn instead");
  font_lacks(missing_letters_, missing_letters_.size() == 1 ? "it's left out" : "they're left out");
  for (const auto& [font, letters] : missing_bx_letters_) {
    if (letters.empty()) continue;
    notes.push_back("The font \"" + printable(font) + "\" has no " + quoted_list(letters) +
                    (letters.size() == 1 ? "; it's left out." : "; they're left out."));
  }
  if (has_stroke_only_) {
    notes.emplace_back("Some text has only a stroke; it's left out. Give it a fill, or turn it into paths.");
  }
  if (has_too_much_) notes.emplace_back("There's more text than can be sewn; some of it is left out.");
  return notes;
}

void note_missing_fonts(const SvgTree& tree, std::span<const DesignObject> objects,
                        std::vector<std::string>& notes) {
  std::vector<MissingFont> fonts;
  for (const DesignObject& object : objects) {
    const std::shared_ptr<const SvgText>& text = tree.node(object.source.node).text;
    // Objects made from shapes have no text. Several objects can come from one text, and `add_new`
    // names its fonts once.
    if (text && !is_switched_off(object.params)) add_new(text->missing_fonts, fonts, most_fonts_named);
  }
  for (const MissingFont& font : fonts)
    notes.push_back("The font \"" + printable(font.name) + "\" " + why_unused(font));
}

// The pointers lead into `text`, which has to outlive them. BX text gives just the element of its
// first span, so it needs a chunk with a span; other text gives one entry for each filled outline,
// in their order.
std::vector<const TextElement*> sewn_elements(const SvgText& text) {
  if (text.bx) return {&text.elements[text.chunks.front().spans.front().element]};
  std::vector<const TextElement*> elements;
  for (const TextOutline& outline : text.outlines) {
    if (text.elements[outline.element].fill) elements.push_back(&text.elements[outline.element]);
  }
  return elements;
}

bool shows_flowed_text(const SvgTree& tree) {
  const std::vector<XmlNode>& nodes = tree.xml().nodes();
  for (std::uint32_t i = 1; i < nodes.size(); ++i) {
    // In a `switch`, plain text stands ready to take its place.
    if (nodes[i].name != "flowRoot" || nodes[nodes[i].parent].name == "switch" || !tree.parent_frame(i))
      continue;
    // Nodes stand in document order, so what is inside follows at once and ends at the first node
    // whose parent comes before i. For a `flowRoot` at 5, nodes with the parents 5 and 6 are
    // inside, and one with the parent 2 ends the search.
    for (std::size_t inside = i + 1; inside < nodes.size() && nodes[inside].parent >= i; ++inside) {
      // Line breaks and indents between the elements don't count as letters.
      if (!trim(nodes[inside].text).empty()) return true;
    }
  }
  return false;
}

}  // namespace purnel
