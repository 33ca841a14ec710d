/*
 * Splits a text into chunks in two passes: elements first write what they ask onto their
 * characters, then one walk over the characters opens a chunk wherever a position or a change of
 * path calls for it. `divide_into_chunks` then lists the shifts in chunk order, and returns the
 * places with the same shifts to its caller.
 */
#include "svg/text/chunks.h"

#include <algorithm>

namespace purnel {

namespace {

/// Elements come after those around them, so what they say is written last.
std::vector<CharacterPlace> character_places(const SvgText& text) {
  std::vector<CharacterPlace> places(text.characters.size());
  for (std::size_t index = 0; index < text.elements.size(); ++index) {
    const TextElement& element = text.elements[index];
    for (std::size_t i = 0; i < element.end - element.start; ++i) {
      CharacterPlace& place = places.at(element.start + i);
      place.element = index;
      if (element.on_path) place.path_element = index;
      // Counted from the element's own first character: after x="10 20 30" on the `text`, a
      // `tspan` at character 1 with x="50" changes only that one, and character 2 keeps 30.
      if (i < element.x.size()) place.x = element.x[i];
      if (i < element.y.size()) place.y = element.y[i];
      if (i < element.dx.size()) place.shift.x = element.dx[i];
      if (i < element.dy.size()) place.shift.y = element.dy[i];
      // The last angle holds for the rest: of "10 20" the third character gets 20.
      if (!element.rotate.empty()) place.rotation = element.rotate[std::min(i, element.rotate.size() - 1)];
    }
  }
  return places;
}

TextChunk chunk_from(const SvgText& text, std::size_t start, const CharacterPlace& place) {
  TextAnchor anchor = text.elements[place.element].style.anchor;
  return {start,
          start,
          place.x,
          place.y,
          anchor,
          text.elements[place.path_element].on_path,
          {{start, start, place.element}}};
}

/// Lines without a character, in the order of the text.
std::vector<TextChunk> empty_chunks(const SvgText& text) {
  std::vector<TextChunk> chunks;
  for (std::size_t index = 1; index < text.elements.size(); ++index) {
    const TextElement& element = text.elements[index];
    if (element.start < element.end || (element.x.empty() && element.y.empty())) continue;
    CharacterPlace place;
    place.element = index;
    if (!element.x.empty()) place.x = element.x[0];
    if (!element.y.empty()) place.y = element.y[0];
    chunks.push_back(chunk_from(text, element.start, place));
  }
  return chunks;
}

std::vector<TextChunk> chunks_of(const SvgText& text, const std::vector<CharacterPlace>& places) {
  std::vector<TextChunk> chunks;
  std::vector<TextChunk> empty = empty_chunks(text);
  auto next_empty = empty.begin();
  for (std::size_t i = 0; i < places.size(); ++i) {
    const CharacterPlace& place = places[i];
    // The first character must open a chunk, or `chunks.back()` below would have none to extend.
    // Empty chunks that start here or earlier go in first, which needs them sorted by their start.
    if (i == 0 || place.x || place.y || place.path_element != places[i - 1].path_element) {
      while (next_empty != empty.end() && next_empty->start <= i) chunks.push_back(*next_empty++);
      chunks.push_back(chunk_from(text, i, place));
    }
    TextChunk& chunk = chunks.back();
    // Coming back to the outer element opens a span again: "a", a `tspan` with "b", then "c" gives
    // three.
    if (chunk.spans.back().element != place.element) chunk.spans.push_back({i, i, place.element});
    chunk.end = chunk.spans.back().end = i + 1;
  }
  chunks.insert(chunks.end(), next_empty, empty.end());
  return chunks;
}

}  // namespace

std::vector<CharacterPlace> divide_into_chunks(SvgText& text) {
  std::vector<CharacterPlace> places = character_places(text);
  text.chunks = chunks_of(text, places);
  const std::vector<double>& lettering_dx = text.elements.front().dx;
  for (const TextChunk& chunk : text.chunks) {
    for (std::size_t i = chunk.start; i < chunk.end; ++i) {
      // The size serves as the place i + k, so `dx` must be empty when the function is called. In
      // lettering with the chunks "ab" and "cd" the c takes `dx[3]`, as `dx[2]` belongs to the
      // break.
      std::size_t number = text.dx.size();
      if (text.is_lettering) places[i].shift.x = number < lettering_dx.size() ? lettering_dx[number] : 0;
      text.dx.push_back(places[i].shift.x);
      text.dy.push_back(places[i].shift.y);
    }
    text.dx.push_back(0);
    text.dy.push_back(0);
  }
  return places;
}

}  // namespace purnel
