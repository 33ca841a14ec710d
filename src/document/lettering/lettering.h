#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "document/lettering/letter_case.h"
#include "fonts/font_class.h"
#include "geom/curves/bezier_path.h"
#include "params/params.h"

namespace purnel {

enum class LetteringAlign : std::uint8_t { Left, Centre, Right };

/// Words that Purnel sets itself, and how. Lengths are in mm.
///
/// In a design a lettering is a `text` element (`layout.h` writes it, `read_lettering.h` reads it). Its
/// options stand in the attribute `data-qm-lettering` (`option_text.h`), and once more in its id
/// (`id_tokens.h`), which is all that a drawing program leaves of them.
struct Lettering {
  std::string text;  // lines between "\n"
  std::string font;
  FontClass like = FontClass::Unclassified;  // what is to stand in where the font isn't installed
  bool bold = true;
  bool italic = false;
  LetterCase letter_case = LetterCase::Typed;

  double size = 8;  // the height of capitals
  double spacing = 0.4;
  double leading = 1.5;  // from line to line, in sizes
  LetteringAlign align = LetteringAlign::Centre;
  double hscale = 100;  // percent
  double vscale = 100;
  std::vector<std::pair<std::uint64_t, double>> kern;  // shifts before characters; line breaks count

  double arc = 0;  // the radius of the arch that the first line stands on; of a bowl when negative

  std::optional<BezierPath> path;  // a guide for the first line, as it was drawn and in 0.1 mm
  bool flip = false;               // it is followed from its end
  double offset = 0;               // the stretch of it that is used, in shares of its length
  std::optional<double> end;

  /// How the thread goes from one letter to the next, where they are at most so far apart.
  std::optional<std::pair<LetterJoin, double>> link;

  // These are the object's, and not stored with the rest:
  Rgb rgb;
  std::optional<StitchKind> kind;  // none where nobody named one: the size then decides

  friend bool operator==(const Lettering&, const Lettering&) = default;
};

/// Between the units of a guide in a `Lettering` and those that it is written in.
inline constexpr Transform guide_to_mm{0.1, 0, 0, 0.1, 0, 0};
inline constexpr Transform guide_from_mm{10, 0, 0, 10, 0, 0};

}  // namespace purnel
