#pragma once

#include <cstddef>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "document/design_object.h"
#include "document/reading/bx_outlines.h"
#include "svg/tree.h"

namespace purnel {

struct TextElement;

/// Answers what the texts of one drawing give to sew, and what the user should know of them.
class TextObjects {
 public:
  /// One object for the whole of a text, with its settings, outline and `svg_rgb`: the colour of its first
  /// letter. Letters of a single-line font become lines, and those of an embroidery font bring their
  /// stitches. None when nothing of it is filled, and for more text than can be sewn.
  std::optional<DesignObject> read(const SvgNode& node, const Params& settings);

  /// Of all texts read so far, as whole sentences. What they say of fonts is `note_missing_fonts`.
  std::vector<std::string> notes() const;

 private:
  std::optional<DesignObject> read_bx(const SvgNode& node, const Params& settings);
  bool admits(std::size_t contours) const;
  Shape text_outline_rings(const SvgNode& node, std::optional<Rgb>& colour);
  void remember_what_is_missing(const SvgText& text);

  BxOutliner bx_letters_;
  std::size_t points_ = 0;
  std::size_t contours_ = 0;
  std::u32string boxed_letters_;
  std::u32string missing_letters_;
  std::map<std::string, std::u32string> missing_bx_letters_;  // by the name of the font
  bool has_stroke_only_ = false;
  bool has_no_font_ = false;
  bool has_too_much_ = false;
};

/// Which fonts stand in for others in what is sewn: `objects` are the tree's, without those that nobody sees.
void note_missing_fonts(const SvgTree& tree, std::span<const DesignObject> objects,
                        std::vector<std::string>& notes);

/// The parts of a text whose letters make its object; one may come several times.
std::vector<const TextElement*> sewn_elements(const SvgText& text);

/// Whether a drawn group holds a `flowRoot` with letters in it. Such text never became part of SVG, and isn't
/// laid out.
bool shows_flowed_text(const SvgTree& tree);

inline constexpr const char* flowed_text_note =
    "Some text flows in a frame; it's left out. Turn it into plain text or into paths.";

}  // namespace purnel
