/*
 * Measures fonts by setting small sample texts and looking at what is drawn. One sample is a
 * capital H for its height, the other has two blanks between letters for the width of a blank.
 * Both results are kept in a Memo under the sample's own text, so everything that affects a
 * measurement has to appear in that text. Families that bx_font_for_family knows skip the samples.
 */
#include "document/lettering/font_measures.h"

#include "base/error.h"
#include "base/memo.h"
#include "base/numbers.h"
#include "document/markup/parse.h"
#include "document/reading/flatten.h"
#include "document/reading/objects.h"
#include "fonts/bx_library.h"
#include "fonts/families.h"
#include "svg/text.h"

namespace purnel {

namespace {

// In font sizes. An H beyond these bounds is a symbol that has its place in the font.
constexpr double least_cap_height = 0.2;
constexpr double greatest_cap_height = 1.2;
constexpr double usual_cap_height = 0.7;

constexpr double sample_font_size = 100;

/// Null when it can't be read.
std::shared_ptr<const SvgTree> sample_tree(const std::string& text_element) {
  // The text element goes in as it is, so its attributes must already be escaped.
  std::string svg =
      R"(<svg xmlns="http://www.w3.org/2000/svg" width="200" height="200">)" + text_element + "</svg>";
  try {
    return parse_svg_tree(as_bytes(svg));
  } catch (const Error&) {
    return nullptr;
  }
}

double measured_cap_height(const std::string& sample) {
  std::shared_ptr<const SvgTree> tree = sample_tree(sample);
  std::optional<Box> box = tree ? extent_of(objects_from_tree(*tree).objects) : std::nullopt;
  // The extent is taken back to pixels and then to font sizes: an H 72 pixels high at size 100
  // gives 0.72. When nothing is drawn the ratio is 0, which lies below the lower bound and so ends
  // in the usual height.
  double ratio = box ? (box->max.y - box->min.y) / units_per_pixel / sample_font_size : 0;
  return ratio > least_cap_height && ratio < greatest_cap_height ? ratio : usual_cap_height;
}

/// From the first blank of the sample to its second.
double measured_blank_advance(const std::string& sample) {
  std::shared_ptr<const SvgTree> tree = sample_tree(sample);
  const SvgNode* node = tree ? tree->find("sample") : nullptr;
  if (!node || !node->text) return 0;
  std::vector<double> blanks;
  for (const PositionedGlyph& glyph : node->text->glyphs) {
    // The places of two neighbouring blanks differ by one advance, letter spacing included. With
    // fewer than two blank glyphs there is nothing to compare, and the result is 0.
    if (node->text->text(glyph.start, glyph.end) == U" ") blanks.push_back(glyph.transform.e);
  }
  return blanks.size() < 2 ? 0 : blanks[1] - blanks[0];
}

/// With the spacing that follows it.
double blank_advance(const Lettering& lettering, double font_size) {
  if (bx_font_for_family(lettering.font)) return font_size * bx_blank_width + lettering.spacing;
  static Memo<std::string, double> advances;
  // Without `xml:space="preserve"` the two blanks would collapse into one.
  std::string sample = R"(<text id="sample" xml:space="preserve" )" + lettering_font_attributes(lettering) +
                       " font-size=\"" + short_number_text(font_size) + "\" letter-spacing=\"" +
                       short_number_text(lettering.spacing) + "\">H  H</text>";
  // The sample holds font, size and spacing, so a change in one of them gives a new key.
  return advances.get(sample, [&] { return measured_blank_advance(sample); });
}

}  // namespace

std::string lettering_font_attributes(const Lettering& lettering) {
  return font_attributes(lettering.font, lettering.like, lettering.bold, lettering.italic);
}

double cap_height_ratio(const Lettering& lettering) {
  if (bx_font_for_family(lettering.font)) return 1;
  static Memo<std::string, double> ratios;
  std::string sample = R"(<text x="10" y="150" font-size=")" + short_number_text(sample_font_size) + "\" " +
                       lettering_font_attributes(lettering) + ">H</text>";
  return ratios.get(sample, [&] { return measured_cap_height(sample); });
}

// Only blanks at the end of a line matter, and only when it isn't aligned left. For "AB  " the
// last letter is at 1 and the size is 4, so there are 2 blanks: centred text moves by one advance,
// text aligned at its end by two. A line without letters gives 0, and a tab counts as one blank.
double measure_sample_text(const Lettering& lettering, std::string_view line, double font_size) {
  std::size_t last_letter = line.find_last_not_of(" \t");
  if (lettering.align == LetteringAlign::Left || last_letter == line.npos) return 0;
  std::size_t blanks = line.size() - 1 - last_letter;
  if (blanks == 0) return 0;
  double share = lettering.align == LetteringAlign::Centre ? 0.5 : 1;
  return share * static_cast<double>(blanks) * blank_advance(lettering, font_size);
}

}  // namespace purnel
