/*
 * Draws lines in a page whose defaults are red, 4 wide and round at the ends, and checks which
 * ends are read as flat. Each drawing becomes a string with two signs per line, in the order of
 * the objects, which is compared with the expected one.
 */
#include <gtest/gtest.h>

#include "document/document.h"

namespace purnel {
namespace {

/// Of each line whether it starts and ends round: "()", "|)" and so on.
std::string ends_of(const Document& document) {
  std::string ends;
  for (const DesignObject& object : document.objects) {
    for (const LinePath& line : object.outline.lines) {
      ends += line.marks.start == LineCap::Butt ? '|' : '(';
      ends += line.marks.end == LineCap::Butt ? '|' : ')';
    }
  }
  return ends;
}

TEST(CoveredEnds, LieFlatOnThreadOfTheirColour) {
  const std::string bar = "<path d='M10 30H50'/>", stem = "<path d='M30 30V60'/>",
                    blue_stem = "<path d='M30 30V60' stroke='blue'/>";
  // The bar covers y from 28 to 32, so the stem starting at 30 begins on red thread and goes flat,
  // whichever is drawn first. A stem 8 wide reaches 4 to each side, past the bar's edge, and stays
  // round. Blue between bar and stem hides the red, so that end stays round too.
  const std::pair<std::string, const char*> cases[] = {
      {bar + stem, "()|)"},
      {stem + bar, "|)()"},
      {bar + blue_stem, "()()"},
      {"<path d='M10 30H50M30 30V60'/>", "()|)"},
      {bar + "<path d='M30 30L50 12' stroke-linecap='butt'/>" + stem, "()|||)"},
      {bar + "<path d='M30 31V60' stroke-width='2'/>", "()|)"},
      {bar + "<path d='M30 30V60' stroke-width='8'/>", "()()"},
      {bar + "<path d='M50 30L70 50'/>", "()|)"},  // of two ends the first stays
      {bar + "<path d='M50 30L70 31'/>", "(||)"},  // goes on
      {bar + "<rect x='20' y='20' width='20' height='20' fill='blue' stroke='none'/>" + stem, "()()"},
      {"<rect x='20' y='20' width='20' height='20' fill='red' stroke='none'/>" + stem, "|)"},
      {"<path d='M30 10V50H50V30H30'/>", "(|"},  // a "6"
      {"<path d='M30 10H50V30L30 10'/>", "(|"},  // not quite closed
      {"<clipPath id='c'><path d='M0 0H40V99H0z'/></clipPath><g clip-path='url(#c)'>" + bar + "</g>", "(|"}};
  for (const auto& [content, ends] : cases) {
    EXPECT_EQ(ends_of(document_from_svg("<svg width='100mm' height='100mm' viewBox='0 0 100 100' fill='none' "
                                        "stroke='red' stroke-width='4' stroke-linecap='round'>" +
                                            content + "</svg>",
                                        "")),
              ends)
        << content;
  }
}

}  // namespace
}  // namespace purnel
