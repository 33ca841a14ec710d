/*
 * Turns the characters of one chunk into clusters of glyphs with their advances and spacing. A
 * chunk is first split into runs, each with one font, size, bidi level and kind of shaping; each
 * run is shaped by its font, and the runs are then joined in visual order, so that the clusters go
 * from left to right. Places count from the chunk's start all through this work, and shape_chunk
 * turns them into places in the whole text only at the end.
 */
#include "svg/text/shaping.h"

#include <algorithm>
#include <iterator>

#include "base/text/scripts.h"

namespace purnel {

namespace {

/// Characters that are shaped together. It goes on across elements that differ only in colour, so that their
/// letters still join and kern. Places count from the start of the chunk.
struct Run {
  std::size_t start = 0;
  std::size_t end = 0;
  std::shared_ptr<const Font> font;
  double font_size = 0;
  std::uint8_t level = 0;
  Shaping shaping;

  bool goes_on_with(const Run& next) const {
    return font == next.font && font_size == next.font_size && level == next.level && shaping == next.shaping;
  }
};

/// Each character's element.
std::vector<std::size_t> elements_of(const TextChunk& chunk) {
  std::vector<std::size_t> elements;
  // Each resize fills only the new tail, so spans have to come in order: with a chunk at 10 and
  // spans ending at 13 and 15, characters 0 to 2 get the first element, 3 and 4 the second.
  for (const TextSpan& span : chunk.spans) elements.resize(span.end - chunk.start, span.element);
  return elements;
}

std::vector<Run> runs_of(const SvgText& text, std::u32string_view line,
                         const std::vector<std::size_t>& elements, const std::vector<StyleFonts>& fonts,
                         FontChoice& choice) {
  std::vector<std::uint8_t> levels = bidi_levels(line, text.elements[elements.front()].style.right_to_left);
  std::vector<std::string_view> scripts = scripts_of(line);
  std::vector<Run> runs;
  for (std::size_t start = 0, end = 1; start < line.size(); start = end++) {
    while (end < line.size() && continues_letter(line[end])) ++end;
    const TextStyle& style = text.elements[elements[start]].style;
    // A letter takes font, style and level from its first character, so the marks after it never
    // leave its run. Letter spacing counts only as zero or not: 1 next to 2 does not break a run,
    // 0 next to 1 does.
    Run letter{start,
               end,
               choice.font_for(line.substr(start, end - start), fonts[elements[start]], style),
               style.font_size,
               levels[start],
               {scripts[start], levels[start] % 2 == 1, style.kerning, style.letter_spacing.value == 0}};
    if (!runs.empty() && runs.back().goes_on_with(letter)) {
      runs.back().end = end;
    } else {
      runs.push_back(std::move(letter));
    }
  }
  return runs;
}

/// From left to right, with places as in the run.
std::vector<Cluster> shape_run(std::u32string_view line, const Run& run) {
  std::vector<Cluster> clusters;
  double pen = 0;
  for (const ShapedGlyph& glyph : run.font->shape(line, run.start, run.end, run.shaping)) {
    if (clusters.empty() || clusters.back().start != glyph.character) {
      // The end is provisional; the loop below corrects it for all clusters but the last in
      // reading order.
      clusters.push_back(
          {glyph.character, run.end, 0, run.font, {}, run.font_size / run.font->units_per_em()});
      pen = 0;
    }
    Cluster& cluster = clusters.back();
    cluster.glyphs.push_back({glyph.id, Point{pen, 0} + glyph.offset});
    pen += glyph.advance;
    cluster.advance = pen * cluster.scale;
  }
  // Glyphs come from left to right, so in a right-to-left run the starts fall: starts 3, 2, 0 in a
  // run from 0 to 5 get the ends 5, 3, 2.
  for (std::size_t i = 1; i < clusters.size(); ++i) {
    if (run.shaping.right_to_left) {
      clusters[i].end = clusters[i - 1].start;
    } else {
      clusters[i - 1].end = clusters[i].start;
    }
  }
  return clusters;
}

double spacing_after(const Cluster& cluster, char32_t character, const TextStyle& style,
                     std::string_view script) {
  constexpr char32_t no_break_space = 0xA0;
  if (character == ' ' || character == no_break_space)
    return style.letter_spacing.value + style.word_spacing.value;
  // Spaces were dealt with before this, so they widen in joined scripts too, whose letters must
  // not be pulled apart.
  return cluster.advance == 0 || is_joined_script(script) ? 0 : style.letter_spacing.value;
}

}  // namespace

std::vector<Cluster> shape_chunk(const SvgText& text, const TextChunk& chunk,
                                 const std::vector<StyleFonts>& fonts, FontChoice& choice) {
  std::u32string_view line = text.text(chunk.start, chunk.end);
  if (line.empty()) return {};
  std::vector<std::size_t> elements = elements_of(chunk);
  std::vector<Run> runs = runs_of(text, line, elements, fonts, choice);
  std::vector<std::uint8_t> levels;
  for (const Run& run : runs) levels.push_back(run.level);

  std::vector<Cluster> clusters;
  for (std::size_t index : visual_order(levels)) {
    const Run& run = runs.at(index);
    if (!run.font) continue;
    for (Cluster& cluster : shape_run(line, run)) {
      cluster.element = elements.at(cluster.start);
      // Has to come before the start is moved, since `line` and `elements` count from the chunk.
      cluster.spacing = spacing_after(cluster, line[cluster.start], text.elements[cluster.element].style,
                                      run.shaping.script);
      cluster.start += chunk.start;
      cluster.end += chunk.start;
      clusters.push_back(std::move(cluster));
    }
  }
  if (!clusters.empty()) clusters.back().spacing = 0;
  return clusters;
}

}  // namespace purnel
