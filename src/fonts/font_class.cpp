#include "fonts/font_class.h"

#include <cmath>
#include <limits>
#include <numbers>
#include <optional>
#include <string>
#include <utility>

#include "base/memo.h"
#include "fonts/font.h"
#include "fonts/outline_collector.h"

namespace purnel {

namespace {

// How far the stem of an I may wander sideways for each unit of height, beyond the face's slant, before it is
// handwriting; less is enough when the I also has a loop.
constexpr float script_drift = 0.15f;
constexpr float looped_script_drift = 0.05f;

// Feet that are this many stems wide are serifs.
constexpr float serif_foot = 1.5f;

// Of an italic face that doesn't tell its angle.
constexpr float usual_slant = 0.2f;

/// What the tables "post" and "OS/2" say; 0 where they are missing or too short.
struct Declared {
  float italic_angle = 0;
  bool fixed_pitch = false;
  int family_class = 0;
  int panose_kind = 0;
  int panose_serifs = 0;
  // Set by the angle or by a flag, so it can be true while `italic_angle` is 0.
  bool slanted = false;
};

Declared declared_by(const Font& font) {
  Declared declared;
  Bytes post_table = font.table("post");
  ByteReader post(post_table);
  post.seek(4);
  // Signed 16.16 fixed point, in degrees: 0xFFF40000 is -786432, which gives -12.
  declared.italic_angle = static_cast<float>(post.i32_be()) / 65536;
  post.seek(12);
  declared.fixed_pitch = post.u32_be() != 0;
  declared.slanted = declared.italic_angle != 0;

  Bytes metrics_table = font.table("OS/2");
  if (metrics_table.size() < 34) return declared;
  declared.family_class = metrics_table[30];
  declared.panose_kind = metrics_table[32];
  declared.panose_serifs = metrics_table[33];
  if (metrics_table.size() < 64) return declared;
  // Bit 9 has this meaning only from version 4 of the table on.
  constexpr unsigned italic = 1 << 0, oblique = 1 << 9;
  ByteReader metrics(metrics_table);
  unsigned version = metrics.u16_be();
  metrics.seek(62);
  unsigned selection = metrics.u16_be();
  if ((selection & italic) != 0 || (version >= 4 && (selection & oblique) != 0)) declared.slanted = true;
  return declared;
}

// Fixed pitch is asked first, so a monospaced face with serifs is Monospace. An empty result
// leaves the choice to the outline.
std::optional<FontClass> declared_class(const Declared& declared) {
  if (declared.fixed_pitch) return FontClass::Monospace;
  int family = declared.family_class;
  if ((family >= 1 && family <= 5) || family == 7) return FontClass::Serif;
  if (family == 8) return FontClass::SansSerif;
  if (family == 10) return FontClass::Script;

  constexpr int latin_text = 2, hand_written = 3;
  if (declared.panose_kind == hand_written) return FontClass::Script;
  if (declared.panose_kind != latin_text) return std::nullopt;
  int serifs = declared.panose_serifs;
  // This range lies inside the next one and must be tested before it: 12 is sans-serif, 10 and 14
  // are serif.
  if (serifs >= 11 && serifs <= 13) return FontClass::SansSerif;
  if (serifs >= 2 && serifs <= 14) return FontClass::Serif;
  return std::nullopt;
}

// Sideways shift for each unit of height. Angles count counter-clockwise, so a face leaning right
// has a negative one: -12 gives about 0.21.
float expected_slant(const Declared& declared) {
  if (!declared.slanted) return 0;
  if (declared.italic_angle == 0) return usual_slant;
  return std::tan(-declared.italic_angle * std::numbers::pi_v<float> / 180);
}

/// Where a level line meets an outline.
struct Extent {
  float min = std::numeric_limits<float>::infinity();
  float max = -std::numeric_limits<float>::infinity();
  int crossings = 0;
};

std::optional<Extent> scanline_extent(const std::vector<OutlineSegment>& segments, float y) {
  Extent extent;
  for (const auto& [x0, y0, x1, y1] : segments) {
    // An end on the line counts as above it, so a contour passing through a corner is met once: at
    // 5, the segment from 0 to 5 is skipped and the one from 5 to 10 counts. Level segments are
    // skipped too, so the division below never has a zero divisor.
    if ((y >= y0) == (y >= y1)) continue;
    float x = x0 + (x1 - x0) * (y - y0) / (y1 - y0);
    extent = {std::fmin(extent.min, x), std::fmax(extent.max, x), extent.crossings + 1};
  }
  if (extent.crossings == 0) return std::nullopt;
  return extent;
}

float widest_foot_span(const std::vector<OutlineSegment>& segments, float bottom, float height) {
  float widest = 0;
  for (float share : {0.005f, 0.01f, 0.02f, 0.035f}) {
    if (std::optional<Extent> extent = scanline_extent(segments, bottom + share * height)) {
      widest = std::fmax(widest, extent->max - extent->min);
    }
  }
  return widest;
}

FontClass class_of_capital_i(const std::vector<OutlineSegment>& segments, float slant) {
  float bottom = std::numeric_limits<float>::infinity(), top = -bottom;
  for (const OutlineSegment& segment : segments) {
    bottom = std::fmin(bottom, segment.y1);
    top = std::fmax(top, segment.y1);
  }
  float height = top - bottom;
  // Without segments the height is minus infinity, so an empty glyph also ends here.
  if (!(height > 0)) return FontClass::Unclassified;

  std::optional<Extent> low = scanline_extent(segments, bottom + 0.25f * height);
  std::optional<Extent> high = scanline_extent(segments, bottom + 0.75f * height);
  if (!low || !high) return FontClass::Unclassified;
  // The shift between the middles of both cuts, over the half height that parts them. At a height
  // of 700, cuts from 100 to 200 and from 170 to 270 give 70 / 350 = 0.2; a slant of 0.2 then
  // leaves no drift.
  float drift = std::abs(((high->min + high->max) - (low->min + low->max)) * 0.5f / (0.5f * height) - slant);
  if (drift > script_drift) return FontClass::Script;

  std::optional<Extent> middle = scanline_extent(segments, bottom + 0.5f * height);
  if (!middle) return FontClass::Unclassified;
  if (drift > looped_script_drift && middle->crossings > 2) return FontClass::Script;
  bool has_feet = widest_foot_span(segments, bottom, height) > serif_foot * (middle->max - middle->min);
  return has_feet ? FontClass::Serif : FontClass::SansSerif;
}

}  // namespace

FontClass classify_font_face(const Font& font) {
  Declared declared = declared_by(font);
  if (std::optional<FontClass> known = declared_class(declared)) return *known;
  std::optional<std::uint32_t> glyph = font.glyph_of('I');
  if (!glyph) return FontClass::Unclassified;
  return class_of_capital_i(outline_segments(font.outline(*glyph)), expected_slant(declared));
}

bool is_symbol_face(const FontFace& face) {
  static Memo<std::pair<std::string, unsigned>, bool> known;
  // The instance is left out of the key because the family class belongs to the file's table. A
  // font that can't be opened counts as no symbol face.
  return known.get({face.file, face.index}, [&] {
    constexpr int symbols = 12;
    std::shared_ptr<const Font> font = Font::open(face);
    return font && declared_by(*font).family_class == symbols;
  });
}

}  // namespace purnel
