#pragma once

#include <cstddef>

#include "svg/text.h"
#include "svg/text/font_choice.h"

namespace purnel {

/// Turns what the texts of one drawing say into glyphs and outlines: into chunks, each chunk into shaped
/// letters, the letters to their places.
class TextLayout {
 public:
  /// Fills in all that follows from `characters` and `elements`. Throws an `Error` when the drawing's letters
  /// have more curves than any machine could sew.
  void lay_out(SvgText& text);

 private:
  void add_outlines(SvgText& text);

  FontChoice fonts_;
  std::size_t commands_ = 0;
};

}  // namespace purnel
