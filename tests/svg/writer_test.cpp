/*
 * Writes trees back as SVG and checks the result in two ways. The first test compares the whole
 * text, which fixes what is kept, what is spelled out and what is dropped. The second writes a
 * drawing with a guard against a style sheet, puts that sheet into the text, parses it again and
 * expects every look to have survived.
 */
#include "svg/writer.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

namespace purnel {
namespace {

SvgTree parse(const std::string& text) {
  return SvgTree::build(std::make_shared<const XmlDocument>(XmlDocument::parse(text)));
}

TEST(SvgWriter, WritesWhatStandsForItself) {
  SvgTree tree = parse(
      "<svg width='20' height='20' viewBox='-5 -5 10 10'><style>.a{fill:red}</style><g id='Layer "
      "&quot;1&quot;' "
      "groupmode='layer'><rect id='leaf' class='a' width='2' height='1' transform='translate(1)' "
      "data-purnel-stitches='0,0 9,0' data-other='x' opacity='.5'/></g></svg>");
  // A box of 10 on a page of 20 gives the scale 2, and its corner at -5 the shift 10. The colour
  // from the rule is spelled out in the style attribute and the rect becomes a path, while class
  // and data-other are left out.
  EXPECT_EQ(
      svg_text(tree),
      "<svg width=\"20\" height=\"20\" xmlns=\"http://www.w3.org/2000/svg\">\n"
      "    <g id=\"qm-drawing-1\" transform=\"matrix(2 0 0 2 10 10)\">\n"
      "        <g id=\"Layer &quot;1&quot;\" groupmode=\"layer\">\n"
      "            <path id=\"leaf\" data-purnel-stitches=\"0,0 9,0\" transform=\"matrix(1 0 0 1 1 0)\" "
      "opacity=\"0.5\" "
      "style=\"fill:#ff0000;fill-opacity:1;fill-rule:nonzero;stroke:none;visibility:visible\" "
      "d=\"M0 0 L2 0 L2 1 L0 1 Z\"/>\n"
      "        </g>\n"
      "    </g>\n"
      "</svg>\n");
}

TEST(SvgWriter, LooksTheSameAmongOtherStyles) {
  std::string two = "<stop stop-color='red'/><stop offset='1' stop-color='blue'/>";
  SvgTree tree = parse("<svg width='20' height='20'><radialGradient id='g' r='30%'>" + two +
                       "</radialGradient><pattern id='p' width='5' height='5' "
                       "patternUnits='userSpaceOnUse'><path d='M0 0H1V1' fill='url(#g)'/>"
                       "</pattern><pattern id='q' href='#p' x='2'/><g id='b' transform='rotate(30)' "
                       "opacity='.7' filter='blur(2px)'><path id='a' d='M0 0Q5 5 9 0' transform='scale(2)' "
                       "fill='url(#g)' fill-rule='evenodd' stroke='url(#q)' stroke-width='3' "
                       "stroke-linecap='round' stroke-linejoin='bevel' paint-order='stroke'/></g></svg>");
  // Plain rules give way to a style attribute, but important ones beat it unless it is important
  // as well, so both are tried. The space and the capitals are valid CSS.
  for (std::string important : {"", " ! IMPORTANT"}) {
    std::string rules = "filter:blur(9px)" + important + ";";
    for (const char* rule : {"display:none",
                             "visibility:hidden",
                             "opacity:0",
                             "fill:lime",
                             "fill-opacity:0",
                             "fill-rule:nonzero",
                             "stroke:none",
                             "stroke-opacity:0",
                             "stroke-width:9",
                             "stroke-linecap:square",
                             "stroke-linejoin:round",
                             "stroke-miterlimit:2",
                             "paint-order:normal",
                             "vector-effect:non-scaling-stroke",
                             "transform:scale(3)",
                             "transform-origin:5px 5px",
                             "transform-box:fill-box",
                             "stop-color:lime",
                             "stop-opacity:0",
                             "font-size:99px",
                             "color:lime"}) {
      rules += rule + important + ";";
    }
    std::string sheet = "<style>g,path,stop,pattern,#a,#b{" + rules + "}</style>";
    // The guard has to know the sheet before the text is written, so it is made from a document
    // with nothing else in it.
    SvgWriting how{"placed-", StyleGuard(parse("<svg>" + sheet + "</svg>").xml())};
    std::string text = svg_text(tree, how);
    // The gradient may not keep its id from the source.
    EXPECT_EQ(text.find("id=\"g\""), text.npos);
    // The first line ends with the root's opening tag, so the sheet becomes the first thing inside
    // the drawing.
    text.insert(text.find(">\n") + 1, sheet);
    SvgTree again = parse(text);
    const SvgNode* path = again.find("a");
    ASSERT_NE(path, nullptr) << text;
    // The checks below look into all three, so the test stops here if one is lacking.
    ASSERT_TRUE(path->fill && path->fill->paint.gradient && path->stroke);
    EXPECT_EQ(path->commands, tree.find("a")->commands);
    EXPECT_EQ(path->fill->paint.gradient->stops, tree.find("a")->fill->paint.gradient->stops);
    // A radius of 30% is kept as a fraction of the path's box.
    EXPECT_EQ(path->fill->paint.gradient->to_radius, 0.3);
    EXPECT_EQ(path->stroke->cap, LineCap::Round);
    EXPECT_EQ(path->stroke->join, LineJoin::Bevel);
    EXPECT_TRUE(path->stroke->behind_fill);
    EXPECT_EQ(path->stroke->paint.kind, SvgPaint::Kind::Pattern);
    // The server leads to the pattern's element in the new document. Its second attribute is
    // expected to be the x of q, so this check hangs on the order in which attributes are written.
    EXPECT_EQ(again.xml().node(path->stroke->paint.server).attributes[1].value, "2");
    EXPECT_EQ(again.find("b")->blur, 2);
    // What is left: opacities, widths, transforms, and the pattern's content.
    EXPECT_EQ(svg_text(again), svg_text(tree));
  }
}

}  // namespace
}  // namespace purnel
