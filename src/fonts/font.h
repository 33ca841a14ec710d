#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/bytes.h"
#include "fonts/font_face.h"
#include "geom/curves/bezier_path.h"

struct hb_font_t;

namespace purnel {

/// How a run of characters is to be turned into glyphs.
struct Shaping {
  std::string_view script = "Latn";
  bool right_to_left = false;
  bool kerning = true;
  bool ligatures = true;  // those that a script can't do without are always made
  friend bool operator==(const Shaping&, const Shaping&) = default;
};

struct ShapedGlyph {
  std::uint32_t id = 0;       // 0 is the box that stands for a letter that the font lacks
  std::size_t character = 0;  // the first one of the letter or ligature that it is part of
  double advance = 0;
  Point offset;
};

/// An opened face, at one place on its axes: its glyphs and measures, in the font's own units with y up.
/// Never changed, so any number of threads may ask it.
class Font {
 public:
  /// Null when the file can't be read or is no font. A file is opened once in a run. Of several variations
  /// on one axis the last counts; axes that the font doesn't have are passed over.
  static std::shared_ptr<const Font> open(const FontFace& face,
                                          const std::vector<FontVariation>& variations = {});

  const FontFace& face() const { return face_; }

  double units_per_em() const;
  double ascender() const;
  double descender() const;  // negative below the baseline
  double x_height() const;
  double cap_height() const;

  std::optional<std::uint32_t> glyph_of(char32_t character) const;
  double advance(std::uint32_t glyph) const;

  /// Closed contours, also those without an area. Quadratic curves stay quadratic.
  std::vector<PathCommand> outline(std::uint32_t glyph) const;

  /// A table of the font file by its four letters; empty when there is none.
  Bytes table(std::string_view tag) const;

  /// The glyphs for the characters from `start` to `end`, from left to right. The rest of `line` tells how
  /// the first and the last letter join.
  std::vector<ShapedGlyph> shape(std::u32string_view line, std::size_t start, std::size_t end,
                                 const Shaping& how) const;

 private:
  Font(FontFace face, std::shared_ptr<hb_font_t> font) : face_(std::move(face)), font_(std::move(font)) {}

  FontFace face_;
  std::shared_ptr<hb_font_t> font_;
};

}  // namespace purnel
