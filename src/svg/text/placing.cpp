#include "svg/text/placing.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <span>
#include <utility>

namespace purnel {

namespace {

/// A cluster on its way to its place.
struct Letter {
  const Cluster* cluster = nullptr;
  Point shift;  // against the letter to its left, or against its chunk's start
  double rotation = 0;
  double stretch = 1;
  double advance = 0;
  double spacing = 0;
  bool fitted = false;  // the gap before it belongs to a `textLength` that is already met
  Point place = {};     // of its start on the baseline; on a path, along it and across it
};

/// How far each character is moved by its own shift and all those before it.
std::vector<Point> summed_shifts(const std::vector<CharacterPlace>& places) {
  std::vector<Point> sums;
  Point sum;
  for (const CharacterPlace& place : places) sums.push_back(sum += place.shift);
  return sums;
}

/// Those of all chunks in one row. Shifts add up in the order of reading, which need not be that of the row.
std::vector<Letter> letters_of(const SvgText& text, const std::vector<std::vector<Cluster>>& lines,
                               const std::vector<CharacterPlace>& places, const std::vector<Point>& moved) {
  std::vector<Letter> letters;
  for (std::size_t i = 0; i < lines.size(); ++i) {
    std::size_t before = text.chunks[i].start;
    for (const Cluster& cluster : lines[i]) {
      Point shift = moved.at(cluster.start) - moved.at(std::exchange(before, cluster.start));
      letters.push_back(
          {&cluster, shift, places[cluster.start].rotation, 1, cluster.advance, cluster.spacing});
    }
  }
  return letters;
}

std::span<Letter> letters_in(const TextElement& element, std::vector<Letter>& letters) {
  auto inside = [&](const Letter& letter) {
    return letter.cluster->start >= element.start && letter.cluster->start < element.end;
  };
  auto first = std::find_if(letters.begin(), letters.end(), inside);
  if (first == letters.end()) return {};
  return {first, std::find_if(letters.rbegin(), letters.rend(), inside).base()};
}

void fit_to_length(std::span<Letter> letters, double wanted, bool stretches_glyphs) {
  if (letters.empty()) return;
  std::span<Letter> later = letters.subspan(1);
  double width = -letters.back().spacing;
  for (const Letter& letter : letters) width += letter.advance + letter.spacing;
  for (const Letter& letter : later) width += letter.shift.x;

  if (stretches_glyphs && width > 0) {
    double factor = wanted / width;
    for (Letter& letter : letters) {
      letter.stretch *= factor;
      letter.advance *= factor;
      letter.spacing *= factor;
    }
    for (Letter& letter : later) letter.shift.x *= factor;
  } else {
    auto gaps = static_cast<double>(std::ranges::count(later, false, &Letter::fitted));
    for (Letter& letter : later) {
      if (!letter.fitted) letter.shift.x += (wanted - width) / gaps;
    }
  }
  for (Letter& letter : later) letter.fitted = true;
}

/// Inner elements first: what they have fitted is one piece to those around them.
void fit_to_text_lengths(const SvgText& text, std::vector<Letter>& letters) {
  for (auto element = text.elements.rbegin(); element != text.elements.rend(); ++element) {
    if (element->text_length)
      fit_to_length(letters_in(*element, letters), *element->text_length, element->stretches_glyphs);
  }
}

/// Gives where the pen is after the last letter.
Point set_in_line(std::span<Letter> letters, Point pen) {
  for (Letter& letter : letters) {
    letter.place = pen += letter.shift;
    pen.x += letter.advance + letter.spacing;
  }
  return pen;
}

/// Moves a line so that its start, middle or end lies at `x`.
void anchor_line(std::span<Letter> letters, double x, TextAnchor anchor, bool right_to_left) {
  double left = std::numeric_limits<double>::infinity(), right = -left;
  for (const Letter& letter : letters) {
    left = std::fmin(left, letter.place.x);
    right = std::fmax(right, letter.place.x + letter.advance);
  }
  double held = (anchor == TextAnchor::End) == right_to_left ? left : right;
  if (anchor == TextAnchor::Middle) held = (left + right) / 2;
  for (Letter& letter : letters) letter.place.x += x - held;
}

/// How far a baseline lies above the usual one, in the font's units.
double height_of(Baseline baseline, const Font& font) {
  switch (baseline) {
    case Baseline::Middle:
      return font.x_height() / 2;
    case Baseline::Central:
      return (font.ascender() + font.descender()) / 2;
    case Baseline::Mathematical:
      return font.ascender() / 2;
    case Baseline::Hanging:
      return font.ascender() * 0.8;
    case Baseline::Top:
      return font.ascender();
    case Baseline::Bottom:
      return font.descender();
    case Baseline::Alphabetic:
      break;
  }
  return 0;
}

/// How far the letters of each element stand above the line. Shifts add up from the outside inwards.
std::vector<double> raises_of(const SvgText& text, const std::vector<StyleFonts>& fonts) {
  std::vector<double> shifts(text.elements.size());
  std::vector<double> raises(text.elements.size());
  for (std::size_t i = 0; i < text.elements.size(); ++i) {
    if (!fonts[i].first) continue;
    const Font& font = *fonts[i].first;
    const TextStyle& style = text.elements[i].style;
    double scale = style.font_size / font.units_per_em();
    double line = (font.ascender() - font.descender()) * scale;
    shifts[i] = shifts[text.elements[i].parent] + style.baseline_shift.length.value +
                style.baseline_shift.lines * line;
    raises[i] =
        shifts[i] - height_of(style.alignment_baseline.value_or(style.dominant_baseline), font) * scale;
  }
  return raises;
}

/// The frame whose origin is a letter's start on the baseline; none for one whose middle is off its path.
std::optional<Transform> letter_frame(const Letter& letter, double raise,
                                      const std::optional<TextOnPath>& on_path) {
  double angle = letter.rotation * std::numbers::pi / 180;
  Transform turned = frame_at({}, {std::cos(angle), std::sin(angle)});
  if (!on_path) return frame_at(letter.place - Point{0, raise}) * turned;
  double half = letter.advance / 2;
  std::optional<TextPath::Place> middle = on_path->path->at(on_path->start_offset + letter.place.x + half);
  if (!middle) return std::nullopt;
  return frame_at(middle->point, middle->direction) * turned * frame_at({-half, letter.place.y - raise});
}

void add_glyphs(const Letter& letter, const Transform& frame, std::vector<PositionedGlyph>& glyphs) {
  const Cluster& cluster = *letter.cluster;
  Transform from_font = frame * Transform{cluster.scale * letter.stretch, 0, 0, -cluster.scale, 0, 0};
  for (const Cluster::Glyph& glyph : cluster.glyphs) {
    glyphs.push_back({cluster.font, glyph.id, from_font * frame_at(glyph.place), cluster.start, cluster.end,
                      cluster.element});
  }
}

}  // namespace

std::vector<PositionedGlyph> place_glyphs(const SvgText& text, const std::vector<std::vector<Cluster>>& lines,
                                          const std::vector<CharacterPlace>& places,
                                          const std::vector<StyleFonts>& fonts) {
  std::vector<Point> moved = summed_shifts(places);
  std::vector<Letter> letters = letters_of(text, lines, places, moved);
  fit_to_text_lengths(text, letters);
  std::vector<double> raises = raises_of(text, fonts);

  std::vector<PositionedGlyph> glyphs;
  std::span<Letter> rest = letters;
  Point pen;
  std::size_t path_element = 0;
  for (std::size_t i = 0; i < lines.size(); ++i) {
    if (lines[i].empty()) continue;
    const TextChunk& chunk = text.chunks[i];
    std::span<Letter> line = rest.first(lines[i].size());
    rest = rest.subspan(line.size());

    // A path has a pen of its own, and what follows it goes on from its end.
    std::size_t path_before = std::exchange(path_element, places[chunk.start].path_element);
    if (path_before != path_element && chunk.on_path) {
      pen = {};
    } else if (path_before != path_element) {
      const TextPath& path = *text.elements[path_before].on_path->path;
      pen = path.at(path.length()).value_or(TextPath::Place{}).point;
    }
    Point start{chunk.x.value_or(pen.x), chunk.on_path ? pen.y : chunk.y.value_or(pen.y)};
    start += places[chunk.start].shift;
    pen = set_in_line(line, start) + moved[chunk.end - 1] - moved[line.back().cluster->start];
    anchor_line(line, start.x, chunk.anchor, text.elements[chunk.spans.front().element].style.right_to_left);
    for (const Letter& letter : line) {
      if (auto frame = letter_frame(letter, raises[letter.cluster->element], chunk.on_path))
        add_glyphs(letter, *frame, glyphs);
    }
  }
  return glyphs;
}

}  // namespace purnel
