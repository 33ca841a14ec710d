/*
 * Takes a text through all steps of its layout and gathers its outlines and what there is to tell
 * of missing fonts and letters. The order matters: chunks come before any work with fonts, and an
 * embroidery font ends the work early with `bx` filled in. Otherwise lines are shaped and glyphs
 * placed, and the remaining steps read `glyphs`. One `TextLayout` serves a whole drawing, since
 * its font choice and its count of commands carry over from text to text.
 */
#include "svg/text/layout.h"

#include <algorithm>
#include <unordered_set>

#include "base/error.h"
#include "fonts/coverage.h"
#include "fonts/font_database.h"
#include "geom/curves/path_commands.h"
#include "svg/text/chunks.h"
#include "svg/text/placing.h"
#include "svg/text/shaping.h"

namespace purnel {

namespace {

// Some fifty pages of a book.
constexpr std::size_t most_commands = 2'000'000;

bool shows(const TextElement& element) {
  return element.visible && (element.fill || element.stroke) && element.style.font_size > 0;
}

void note_missing_fonts(SvgText& text, const std::vector<StyleFonts>& fonts) {
  std::vector<const Font*> stand_ins(text.elements.size());
  for (const PositionedGlyph& glyph : text.glyphs) {
    if (!shows(text.elements[glyph.element]) || !is_visible_character(text.characters[glyph.start])) continue;
    const Font*& stand_in = stand_ins[glyph.element];
    // The first glyph that shows sets the font, and one from the element's first font replaces it:
    // glyphs from B, A and B, where A is that first font, leave A.
    if (stand_in == nullptr || glyph.font == fonts[glyph.element].first) stand_in = glyph.font.get();
  }
  for (std::size_t i = 0; i < stand_ins.size(); ++i) {
    if (stand_ins[i] == nullptr) continue;
    std::optional<std::string> name = bx_family(text.elements[i].style);
    // An embroidery family is reported only if no other font of that name is installed; else the
    // name that the list itself misses counts, if there is one.
    if (!name || font_database().find(*name)) name = fonts[i].list->missing;
    if (name && std::ranges::find(text.missing_fonts, *name, &MissingFont::name) == text.missing_fonts.end())
      text.missing_fonts.push_back({*name, stand_ins[i]->face().families.front()});
  }
}

/// Only those that would have shown.
void note_missing_letters(SvgText& text) {
  std::unordered_set<char32_t> letters;
  const PositionedGlyph* last = nullptr;
  for (const PositionedGlyph& glyph : text.glyphs) {
    // Glyph 0 stands for a letter that the font lacks. Neighbouring glyphs with the same start
    // belong to one cluster, whose characters need only one look.
    if (glyph.id != 0 || !shows(text.elements[glyph.element]) || (last && last->start == glyph.start))
      continue;
    last = &glyph;
    bool has_box = text.elements[glyph.element].fill && !glyph.font->outline(0).empty();
    for (char32_t c : text.text(glyph.start, glyph.end)) {
      // One set serves both lists, so a letter lands only in the list that fits the glyph where it
      // was first met.
      if (is_visible_character(c) && !glyph.font->glyph_of(c) && letters.insert(c).second)
        (has_box ? text.boxed_letters : text.missing_letters) += c;
    }
  }
}

/// Whether a letter that was shaped and would have shown found no place.
bool overruns_path(const SvgText& text, const std::vector<std::vector<Cluster>>& lines) {
  // Letters off their path have no entry in `glyphs`, so a shaped cluster is lost when no glyph
  // has its start.
  std::vector<bool> is_placed(text.characters.size());
  for (const PositionedGlyph& glyph : text.glyphs) is_placed.at(glyph.start) = true;
  auto is_lost = [&](const Cluster& letter) {
    return !is_placed.at(letter.start) && shows(text.elements[letter.element]) &&
           is_visible_character(text.characters[letter.start]);
  };
  return std::ranges::any_of(lines, [&](const auto& line) { return std::ranges::any_of(line, is_lost); });
}

}  // namespace

void TextLayout::lay_out(SvgText& text) {
  std::vector<CharacterPlace> places = divide_into_chunks(text);
  if (text.characters.empty()) return;
  text.bx = lay_out_bx_text(text);
  if (text.bx) return;
  std::vector<StyleFonts> fonts = fonts_.fonts_of(text);
  text.has_no_font = !fonts.front().first;
  std::vector<std::vector<Cluster>> lines;
  for (const TextChunk& chunk : text.chunks) lines.push_back(shape_chunk(text, chunk, fonts, fonts_));
  text.glyphs = place_glyphs(text, lines, places, fonts);
  add_outlines(text);
  note_missing_fonts(text, fonts);
  note_missing_letters(text);
  text.overruns_path = overruns_path(text, lines);
}

void TextLayout::add_outlines(SvgText& text) {
  for (const PositionedGlyph& glyph : text.glyphs) {
    bool is_box_for_nothing = glyph.id == 0 && !is_visible_character(text.characters.at(glyph.start));
    if (!shows(text.elements[glyph.element]) || is_box_for_nothing) continue;
    std::vector<PathCommand> outline = glyph.font->outline(glyph.id);
    // Counted over all texts so far: at 1,999,990 a glyph with 20 commands throws.
    commands_ += outline.size();
    if (commands_ > most_commands) throw Error("the drawing has too much text");
    for (PathCommand& command : outline) command = transformed(command, glyph.transform);
    if (outline.empty() ||
        !std::ranges::all_of(outline, [](const PathCommand& each) { return is_finite(each); }))
      continue;
    // Glyphs in a row share an outline as long as their element stays the same: elements 0, 0, 1,
    // 0 give three outlines.
    if (text.outlines.empty() || text.outlines.back().element != glyph.element)
      text.outlines.push_back({glyph.element, {}});
    std::vector<PathCommand>& commands = text.outlines.back().commands;
    commands.insert(commands.end(), outline.begin(), outline.end());
  }
}

}  // namespace purnel
