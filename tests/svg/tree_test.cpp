/*
 * Parses small drawings and checks the tree that comes of them: frames, paths, paints, groups,
 * markers and limits. The helpers turn a node or its paint into a short string, so that many tests
 * can be tables of input beside expected text. A drawing that is not about the page itself is
 * usually put on one of 100 by 100 pixels, which leaves its coordinates as they are. Paths without
 * size or paint do not appear among the nodes, so "nothing" is an expected answer, while paths
 * with hidden visibility stay and are only marked.
 */
#include "svg/tree.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <string>

#include "base/error.h"
#include "base/numbers.h"

namespace purnel {
namespace {

SvgTree parse(const std::string& text) {
  return SvgTree::build(std::make_shared<const XmlDocument>(XmlDocument::parse(text)));
}

/// A page of 100 by 100 pixels with this in it.
SvgTree draw(const std::string& content) {
  // Without a view box the root's frame is the identity, and 10% comes to 10 both along a side and
  // for a stroke's width.
  return parse(
      "<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink' width='100' "
      "height='100'>" +
      content + "</svg>");
}

// Numbers are shortened, so the expected texts are rounded: 3.7795 reads 3.78.
std::string numbers(std::initializer_list<double> values) {
  std::string text;
  for (double value : values) text += (text.empty() ? "" : " ") + short_number_text(value);
  return text;
}

// In the order of SVG's matrix(): the last two numbers are the shift.
std::string text_of(const Transform& t) {
  return numbers({t.a, t.b, t.c, t.d, t.e, t.f});
}

// The kind of paint decides the text: a pattern hides its colour, and a gradient lists those of
// its stops. An opacity of 1 is left out, so a second number after a colour means that it is
// partly transparent.
std::string text_of(const SvgPaint& paint, double opacity) {
  std::string text = hex_text(paint.colour);
  if (paint.kind == SvgPaint::Kind::Pattern) text = "pattern";
  if (paint.gradient != nullptr) {
    text = "gradient";
    for (const GradientStop& stop : paint.gradient->stops) text += " " + hex_text(stop.colour);
  }
  return opacity == 1 ? text : text + " " + short_number_text(opacity);
}

/// "fill/stroke width" of the first path.
std::string look(const SvgTree& tree) {
  // Nodes of other kinds, such as the root and groups, are passed over, and a path without a
  // stroke ends in "none" with no width.
  for (const SvgNode& node : tree.nodes()) {
    if (node.kind != SvgNode::Kind::Path) continue;
    std::string text = node.fill ? text_of(node.fill->paint, node.fill->opacity) : "none";
    text += "/";
    if (!node.stroke) return text + "none";
    return text + text_of(node.stroke->paint, node.stroke->opacity) + " " +
           short_number_text(node.stroke->width);
  }
  return "nothing";
}

std::string data_of(const SvgNode& node) {
  std::string text;
  for (const PathCommand& command : node.commands) {
    // The kind is used as an index, so these letters must stay in the order of the enumerators of
    // PathCommand::Kind. The control point of a Q is not printed.
    text += "MLQCZ"[static_cast<int>(command.kind)];
    if (command.kind == PathCommand::Kind::Close) continue;
    if (command.kind == PathCommand::Kind::Cubic) {
      text += numbers({command.c1.x, command.c1.y, command.c2.x, command.c2.y}) + " ";
    }
    text += numbers({command.to.x, command.to.y});
  }
  return text;
}

// The path has no transform of its own, so its frame is just what the root's size, view box and
// transform make of the page.
TEST(SvgTree, FitsThePageIntoPixels) {
  struct Case {
    const char* root;
    const char* frame;
  };
  // 100 mm are 377.953 pixels, which over a box of 100 gives the scale 3.78 and moves the corner
  // at -50 to 188.976. A missing side follows the box's proportions, and 100% counts as missing. A
  // box of 10 by 20 on a page of 40 by 40 gets the smaller scale, 2, and the 20 pixels left over
  // are halved for xMid or all go in front for xMax. With slice the larger scale, 4, makes it 80
  // high, and YMax pushes the extra 40 off the top.
  for (const Case& each : std::initializer_list<Case>{
           {"width='100mm' height='100mm' viewBox='-50 -50 100 100'", "3.78 0 0 3.78 188.976 188.976"},
           {"width='1in' viewBox='0 0 10 20'", "9.6 0 0 9.6 0 0"},
           {"height='40' viewBox='0,0,10,20'", "2 0 0 2 0 0"},
           {"viewBox='5 5 10 20'", "1 0 0 1 -5 -5"},
           {"width='100%' height='100%' viewBox='0 0 10 20'", "1 0 0 1 0 0"},
           {"width='40' height='40' viewBox='0 0 10 20'", "2 0 0 2 10 0"},
           {"width='40' height='40' viewBox='0 0 10 20' preserveAspectRatio='xMaxYMin'", "2 0 0 2 20 0"},
           {"width='40' height='40' viewBox='0 0 10 20' preserveAspectRatio='xMidYMax slice'",
            "4 0 0 4 0 -40"},
           {"width='40' height='40' viewBox='0 0 10 20' preserveAspectRatio='none'", "4 0 0 2 0 0"},
           {"width='2em' height='3pc'", "1 0 0 1 0 0"},
           {"width='40' height='40' viewBox='0 0 10 20' transform='translate(1 2)'", "2 0 0 2 11 2"}}) {
    SvgTree tree = parse("<svg " + std::string(each.root) + "><path id='p' d='M0 0H1V1'/></svg>");
    ASSERT_NE(tree.find("p"), nullptr) << each.root;
    EXPECT_EQ(text_of(tree.find("p")->transform), each.frame) << each.root;
    EXPECT_EQ(tree.root_frame(), tree.find("p")->transform);
  }
  // A page without width keeps its root node and draws nothing in it.
  EXPECT_EQ(parse("<svg width='0'><path d='M0 0H1V1'/></svg>").nodes().size(), 1U);
}

TEST(SvgTree, TurnsShapesIntoPaths) {
  struct Case {
    const char* shape;
    const char* data;
  };
  // A missing ry takes the value of rx, and each is then cut to half its side, so rx='9' on a rect
  // of 4 by 2 gives 2 and 1. Round shapes become four cubics, whose control points lie 0.552 of
  // the radius along. Lengths in a style beat the attributes, and 1em is 16 where no font size is
  // set. A list of points ends at the first number without a partner: the polyline loses its 7,
  // the polygon its 5.
  for (const Case& each : std::initializer_list<Case>{
           {"rect x='1' y='2' width='10%' height='5'", "M1 2L11 2L11 7L1 7Z"},
           {"rect width='4' height='2' rx='9'",
            "M2 0C3.105 0 4 0.448 4 1C4 1.552 3.105 2 2 2C0.895 2 0 1.552 0 1C0 0.448 0.895 0 2 0Z"},
           {"circle cx='1' r='1'",
            "M2 0C2 0.552 1.552 1 1 1C0.448 1 0 0.552 0 0C0 -0.552 0.448 -1 1 -1C1.552 -1 2 -0.552 2 0Z"},
           {"rect x='9' height='5' style='x:1px;y:2px;width:10%'", "M1 2L11 2L11 7L1 7Z"},
           {"circle r='9' style='r:1px;cx:1px'",
            "M2 0C2 0.552 1.552 1 1 1C0.448 1 0 0.552 0 0C0 -0.552 0.448 -1 1 -1C1.552 -1 2 -0.552 2 0Z"},
           {"line x1='1' y2='1em'", "M1 0L0 16"},
           {"polyline points='1,2 3-4.5.5 6,7'", "M1 2L3 -4.5L0.5 6"},
           {"polygon points='1 2 3 4 5 x'", "M1 2L3 4Z"}}) {
    SvgTree tree = draw("<" + std::string(each.shape) + " id='s' stroke='red'/>");
    ASSERT_NE(tree.find("s"), nullptr) << each.shape;
    EXPECT_EQ(data_of(*tree.find("s")), each.data);
  }
  // A side of zero, a missing or negative radius, a single point and empty data all leave no path.
  EXPECT_EQ(
      look(
          draw("<rect width='4' height='0'/><circle/><ellipse rx='-1'/><polygon points='1 1'/><path d=''/>")),
      "nothing");
}

// Each content stops inside the tag of its path; the common line closes that tag, and the test
// then adds the closing tags of the groups and of the link around it.
TEST(SvgTree, AppliesStyles) {
  struct Case {
    const char* content;
    const char* look;
  };
  const std::string line = " d='M0 0L10 0L10 9'/>";
  // Attributes lose to rules, rules to the style attribute, and that to an important rule. Among
  // rules, .a.b beats a later .a because it is more specific; the one for print and the one for
  // :hover do not apply. In the row with the link, the path's parent is the a, so neither selector
  // with > matches. An invalid fill leaves the inherited red. Opacities of one paint multiply, 0.5
  // × 0.5 = 0.25, but a group's opacity stays out of it. A stroke of .5em is worked out where it
  // is set, 10 at font size 20, and inherited as that length.
  for (const Case& each : std::initializer_list<Case>{
           {"<path", "#000000/none"},
           {"<path fill='red' style='fill: BLUE'", "#0000ff/none"},
           {"<style>path{fill:lime}</style><path fill='red'", "#00ff00/none"},
           {"<style>path{fill:lime}</style><path style='fill:red'", "#ff0000/none"},
           {"<style>path{fill:lime !important}</style><path style='fill:red'", "#00ff00/none"},
           {"<style><![CDATA[/* { */ .a{fill:#123} .a.b{fill:#456}\n@media print{*{fill:red}} "
            ".a{fill:#789}]]></style>"
            "<path class='b a'",
            "#445566/none"},
           {"<style>svg .x path{fill:red} svg>path{fill:lime} g > [id='q']{stroke:blue}</style><g "
            "class='x'><a><path id='q'",
            "#ff0000/none"},
           {"<style>.a\\:b, #\\31 {fill:red} .c:hover{fill:lime}</style><path class='a:b c'", "#ff0000/none"},
           {"<g fill='red' stroke='blue' stroke-width='3'><path fill='bogus' stroke='inherit'",
            "#ff0000/#0000ff 3"},
           {"<g fill='red' stroke='blue' stroke-width='3'><path fill='lime' "
            "style='fill:unset;stroke-width:initial'",
            "#ff0000/#0000ff 1"},
           {"<g color='red' opacity='.5'><path fill='currentColor' fill-opacity='50%'", "#ff0000 0.5/none"},
           {"<path fill='rgba(255, 0, 0, .5)' fill-opacity='.5'", "#ff0000 0.25/none"},
           {"<path fill='hsl(120 100% 25%)' stroke='#f008'", "#008000/#ff0000 0.533 1"},
           {"<path fill='transparent'", "nothing"},
           {"<path fill='none' stroke='red' stroke-width='0'", "nothing"},
           {"<path fill='url(#missing) red' stroke='url(#missing)'", "#ff0000/none"},
           {"<path fill='#cd853f icc-color(x, 1)'", "#cd853f/none"},
           {"<g font-size='20'><g stroke-width='.5em'><path font-size='5' stroke='red'",
            "#000000/#ff0000 10"},
           {"<path style='font:bold 10px/2 serif;stroke-width:1ex;stroke:red'", "#000000/#ff0000 5"},
           {"<path stroke='red' stroke-width='10%'", "#000000/#ff0000 10"},
           {"<g display='none'><path", "nothing"},
           {"<g opacity='0'><path", "nothing"}}) {
    std::string content = each.content + line;
    // One closing tag for each opening one; those added do not match the search, so the loop ends.
    for (std::size_t at = content.find("<g"); at != content.npos; at = content.find("<g", at + 1))
      content += "</g>";
    // The link sits directly inside the last group, so its end goes before the final four
    // characters, which are that group's closing tag.
    if (content.find("<a>") != content.npos) content.insert(content.size() - 4, "</a>");
    EXPECT_EQ(look(draw(content)), each.look) << each.content;
  }
}

TEST(SvgTree, ResolvesGradients) {
  // The two gradients refer to each other, so following the links has to stop at one already seen.
  // The first keeps its own x2 of 0 and takes x1, units, transform and stops from the second.
  SvgTree tree = draw(
      "<linearGradient id='a' xlink:href='#b' x2='0'/>"
      "<linearGradient id='b' xlink:href='#a' x1='5' x2='9' gradientUnits='userSpaceOnUse' "
      "gradientTransform='scale(2)'>"
      "<stop offset='10%' style='stop-color:red'/><stop offset='0' stop-color='lime' "
      "stop-opacity='.5'/></linearGradient>"
      "<path d='M0 0H1V1' fill='url(#a)'/>");
  // Node 0 is the root and the gradients make no nodes, so node 1 is the path.
  const SvgPaint& paint = tree.node(1).fill->paint;
  ASSERT_NE(paint.gradient, nullptr);
  EXPECT_EQ(paint.colour, (Rgb{255, 0, 0}));
  EXPECT_EQ(paint.gradient->from, (Point{5, 0}));
  EXPECT_EQ(paint.gradient->to, (Point{0, 0}));
  EXPECT_FALSE(paint.gradient->in_box_units);
  EXPECT_EQ(text_of(paint.gradient->transform), "2 0 0 2 0 0");
  // An offset may not fall below the one before it, so the second stop is raised from 0 to 0.1.
  std::vector<GradientStop> stops = {{0.1, {255, 0, 0}, 1}, {0.1, {0, 255, 0}, 0.5}};
  EXPECT_EQ(paint.gradient->stops, stops);

  struct Case {
    const char* content;
    const char* look;
  };
  const std::string two = "<stop stop-color='red'/><stop offset='1' stop-color='blue'/>";
  // Paint servers that come down to one colour are given as that colour: a single stop with its
  // opacity, or the last stop if the radius is 0. Without stops, or without content in a pattern,
  // there is no paint at all. The word TWO stands for the pair of stops above.
  for (const Case& each : std::initializer_list<Case>{
           {"<linearGradient id='p'/>", "none/#000000 1"},
           {"<linearGradient id='p'><stop stop-color='red' stop-opacity='.5'/></linearGradient>",
            "#ff0000 0.5/#000000 1"},
           {"<radialGradient id='p' r='0'>TWO</radialGradient>", "#0000ff/#000000 1"},
           {"<radialGradient id='p'>TWO</radialGradient>", "gradient #ff0000 #0000ff/#000000 1"},
           {"<g color='red'><linearGradient id='p'><stop stop-color='currentColor'/></linearGradient></g>",
            "#ff0000/#000000 1"},
           {"<pattern id='p' width='1' height='1'><path/></pattern>", "pattern/#000000 1"},
           {"<pattern id='p' width='1' height='1'/>", "none/#000000 1"}}) {
    std::string content = each.content;
    if (std::size_t at = content.find("TWO"); at != content.npos) content.replace(at, 3, two);
    EXPECT_EQ(look(draw(content + "<path d='M0 0H1V1' fill='url(#p)' stroke='black'/>")), each.look)
        << each.content;
  }
  // A line has no box that the gradient could be measured in.
  EXPECT_EQ(
      look(draw("<linearGradient id='p'>" + two + "</linearGradient><path d='M0 5H9' stroke='url(#p)'/>")),
      "#000000/none");
}

// Groups get nodes even when they are hidden or empty, since a child can make itself visible
// again, as the path named light does.
TEST(SvgTree, ShowsGroupsAndHidesWhatIsHidden) {
  SvgTree tree = draw(
      "<defs><path id='d' d='M0 0H1V1'/></defs><a id='a'><g id='outer' visibility='hidden' "
      "transform='scale(2)'>"
      "<path id='dark' d='M0 0H1V1'/><path id='light' visibility='visible' d='M0 0H1V1' "
      "transform='translate(1)'/>"
      "<g id='empty'/></g></a><svg id='s' x='10' width='50' height='50' viewBox='0 0 5 5'><rect id='r' "
      "width='50%' height='1'/></svg>"
      "<switch><g requiredExtensions='x'><path id='no' d='M0 0H1V1'/></g><foreignObject/><g id='yes'/><g "
      "id='late'/></switch>"
      "<x:g xmlns:x='urn:other' id='foreign'/>");
  // These have no node of their own or are not drawn at all: the definitions, the link, the inner
  // svg, the branches that the switch passes over and an element from another namespace. The
  // switch takes the group named yes, the first child whose conditions hold and which can be
  // drawn.
  for (const char* id : {"d", "a", "s", "no", "late", "foreign"}) EXPECT_EQ(tree.find(id), nullptr) << id;
  for (const char* id : {"outer", "empty", "yes"}) EXPECT_NE(tree.find(id), nullptr) << id;
  EXPECT_FALSE(tree.find("dark")->visible);
  EXPECT_TRUE(tree.find("light")->visible);
  EXPECT_EQ(text_of(tree.find("light")->transform), "2 0 0 2 2 0");
  // The frame around an element leaves out its own transform, so the shift by 1, which is 2 after
  // scaling, is missing here.
  EXPECT_EQ(text_of(tree.parent_frame(tree.find("light")->element).value()), "2 0 0 2 0 0");
  // The inner page fits a box of 5 into 50 pixels, hence the scale 10, and starts at x 10.
  // Percentages inside it are of the box, so 50% makes the rect 2.5 wide.
  EXPECT_EQ(text_of(tree.find("r")->transform), "10 0 0 10 10 0");
  EXPECT_EQ(data_of(*tree.find("r")), "M0 0L2.5 0L2.5 1L0 1Z");
  // This element belongs to the definitions, which are not drawn, so it has no frame.
  EXPECT_FALSE(tree.parent_frame(2).has_value());
}

TEST(SvgTree, TakesTransformsFromStylesToo) {
  struct Case {
    const char* attributes;
    const char* frame;
  };
  // An origin of 5, 10 is moved to zero, turned and moved back: (-5, -10) turns into (10, -5), and
  // adding the origin gives 15, 5. With fill-box the centre of the rect, 5, 2, is the origin. A
  // transform in the style replaces the attribute rather than adding to it, and the attribute's
  // syntax knows no units, so 90deg there leaves the identity.
  for (const Case& each : std::initializer_list<Case>{
           {"transform='rotate(90)' style='transform-origin: 5px 10%'", "0 1 -1 0 15 5"},
           {"transform='scale(2)' style='transform-box:fill-box;transform-origin:center'", "2 0 0 2 -5 -2"},
           {"transform='scale(2)' style='transform:translateX(3px) rotate(90deg)'", "0 1 -1 0 3 0"},
           {"transform='rotate(90deg)'", "1 0 0 1 0 0"}}) {
    SvgTree tree =
        draw("<rect id='r' x='4' y='1' width='2' height='2' " + std::string(each.attributes) + "/>");
    EXPECT_EQ(text_of(tree.find("r")->transform), each.frame) << each.attributes;
  }
  // The stroke is to be 1 pixel wide after a scale of 4, so its width in the path's own units is
  // 0.25.
  EXPECT_EQ(
      look(draw(
          "<g transform='scale(4)'><path d='M0 0H1' stroke='red' vector-effect='non-scaling-stroke'/></g>")),
      "#000000/#ff0000 0.25");
}

// Content that is used is drawn anew for each use, while the definitions themselves are not. Uses
// that lead nowhere or back to themselves must neither fail nor run on for ever.
TEST(SvgTree, SpellsOutUses) {
  SvgTree tree = draw(
      "<defs><g id='g' fill='red'><path id='p' d='M0 0H1V1'/></g>"
      "<symbol id='s' viewBox='0 0 10 10'><path id='q' d='M0 0H1V1'/></symbol></defs>"
      "<use href='#g' x='5' fill='blue' transform='scale(2)'/><use xlink:href='#g'/><use xlink:href='#s' "
      "width='20' height='30'/>"
      "<use href='#missing'/><use id='self' href='#self'/><g id='loop'><use href='#loop'/></g>");
  // The x of a use is applied inside its transform, so 5 becomes 10 under the scale of 2.
  EXPECT_EQ(text_of(tree.find("p")->transform), "2 0 0 2 10 0");
  // The group's own red wins, as a use only hands down its fill to content that sets none.
  EXPECT_EQ(look(tree), "#ff0000/none");
  // The symbol's box of 10 fits 20 by 30 at a scale of 2, with half of the 10 pixels left over
  // above it.
  EXPECT_EQ(text_of(tree.find("q")->transform), "2 0 0 2 0 5");
  long paths = std::count_if(tree.nodes().begin(), tree.nodes().end(),
                             [](const SvgNode& node) { return node.id == "p"; });
  EXPECT_EQ(paths, 2);
}

TEST(SvgTree, MeasuresWhatIsDrawn) {
  EXPECT_FALSE(draw("<g/><path d='M0 0H9V9' visibility='hidden'/>").bounding_box());
  // The control points reach down to 8 but the curve itself only to 6, at its middle: 3/8 × (8 +
  // 8).
  Box curve = draw("<path d='M0 0C0 8 8 8 8 0'/>").bounding_box().value();
  EXPECT_EQ(curve.min, (Point{0, 0}));
  EXPECT_EQ(curve.max, (Point{8, 6}));
  // Half the stroke's width is added on every side before the transform: y runs from 4 to 6, which
  // the scale of 3 makes 12 to 18. The lone move to 50 50 draws nothing and does not count.
  Box stroke = draw("<path d='M1 5H9M50 50' stroke='red' stroke-width='2' transform='scale(1 3)'/>")
                   .bounding_box()
                   .value();
  EXPECT_EQ(stroke.min, (Point{0, 12}));
  EXPECT_EQ(stroke.max, (Point{10, 18}));
}

// Gives the message of the error, or an empty string if the text parses.
std::string fault_of(const std::string& text) {
  try {
    parse(text);
  } catch (const Error& error) {
    return error.message();
  }
  return "";
}

TEST(SvgTree, RefusesBombsAndWhatIsNoDrawing) {
  EXPECT_EQ(fault_of("<html/>"), "the file holds no SVG drawing");

  // In the first text each group uses the one before it twice, so the number of paths would double
  // with each of 1,999 groups. In the second each is used once, which keeps the count small but
  // nests the groups as deep as the chain is long, although they stand side by side in the file.
  std::string doubling = "<svg><path id='u0' d='M0 0H1V1'/>";
  std::string chain = "<svg><defs><path id='u0' d='M0 0H1V1'/>";
  for (int i = 1; i < 2000; ++i) {
    std::string use = "<use href='#u" + std::to_string(i - 1) + "'/>";
    std::string group = "<g id='u" + std::to_string(i) + "'>" + use;
    doubling += group + use + "</g>";
    chain += group + "</g>";
  }
  EXPECT_EQ(fault_of(doubling + "</svg>"), "its `use` elements multiply the drawing too often");
  EXPECT_EQ(fault_of(chain + "</defs><use href='#u1999'/></svg>"),
            "the drawing's groups are nested more than 1,000 deep");

  // Every one of 30,000 rules matches every one of 30,000 groups, which would make 900 million
  // matches.
  std::string rules = "<svg><style>";
  std::string shapes;
  for (int i = 0; i < 30000; ++i) {
    rules += "*{fill:red}";
    shapes += "<g/>";
  }
  EXPECT_EQ(fault_of(rules + "</style>" + shapes + "</svg>"), "the style rules take too long to apply");
}

TEST(SvgTree, DrawsMarkersAtTheCornersOfPaths) {
  struct Case {
    const char* marker;
    const char* path;
    const char* frames;
  };
  // Markers grow with the stroke's width unless their units are userSpaceOnUse. The default size
  // of 3 over a box of 6 gives the scale 0.5, and refY 2 then moves the marker up by 1. With
  // orient='auto' a corner gets the direction halfway between its two sides, 45 degrees between
  // right and down, and an end that of the curve arriving there. The last row's marker names
  // itself, yet is drawn once, since paths inside a marker get no markers.
  for (const Case& each : std::initializer_list<Case>{
           {"", "d='M1 2H9V7' marker-mid='url(#m)'", "1 0 0 1 9 2;"},
           {"", "d='M1 2H9V7' style='marker:url(#m);marker-mid:none' stroke-width='2'",
            "2 0 0 2 1 2;2 0 0 2 9 7;"},
           {"markerUnits='userSpaceOnUse' refX='1'", "d='M1 2H9' marker-end='url(#m)' stroke-width='2'",
            "1 0 0 1 8 2;"},
           {"viewBox='0 0 6 6' refY='2'", "d='M1 2H9' marker-end='url(#m)'", "0.5 0 0 0.5 9 1;"},
           {"orient='90'", "d='M1 2H9' marker-end='url(#m)'", "0 1 -1 0 9 2;"},
           {"orient='auto'", "d='M1 2H9V7' marker-mid='url(#m)'", "0.707 0.707 -0.707 0.707 9 2;"},
           {"orient='auto'", "d='M1 2C1 2 9 2 9 7' marker-end='url(#m)'", "0 1 -1 0 9 7;"},
           {"orient='auto-start-reverse'", "d='M1 2H9' marker-start='url(#m)'", "-1 0 0 -1 1 2;"},
           {"markerWidth='0'", "d='M1 2H9' marker-end='url(#m)'", ""},
           {"marker-end='url(#m)'", "d='M1 2H9' marker-end='url(#m)'", "1 0 0 1 9 2;"}}) {
    // The path has neither fill nor stroke and so leaves no node; the paths found below all come
    // from markers.
    SvgTree tree = draw(std::string("<marker id='m' ") + each.marker +
                        "><path d='M0 0H1V1'/></marker><path fill='none' " + each.path + "/>");
    std::string frames;
    for (const SvgNode& node : tree.nodes()) {
      if (node.kind == SvgNode::Kind::Path) frames += text_of(node.transform) + ";";
    }
    EXPECT_EQ(frames, each.frames) << each.marker << " " << each.path;
  }
  // context-stroke takes the colour from the path that carries the marker, but only for the fill
  // that asks for it.
  SvgTree arrow = draw(
      "<marker id='m'><path id='head' fill='context-stroke' d='M0 0H1V1'/></marker>"
      "<path d='M0 0H9' stroke='red' marker-end='url(#m)'/>");
  EXPECT_EQ(hex_text(arrow.find("head")->fill.value().paint.colour), "#ff0000");
  EXPECT_FALSE(arrow.find("head")->stroke);
}

TEST(SvgTree, ReadsWhatDrawingsForTheWebUse) {
  // None of these variables is set, so the fallbacks are used, and a fallback can hold a variable
  // with one of its own.
  EXPECT_EQ(
      look(draw("<path d='M0 0H1V1' fill='var(--x, #00f)' style='stroke:var(--a,var(--b,rgb(255,0,0)))'/>")),
      "#0000ff/#ff0000 1");
  // A link may spell an id as percent-encoded UTF-8, and has to be decoded before it is looked up.
  EXPECT_EQ(look(draw("<defs><path id='é' d='M0 0H1V1'/></defs><use href='#%C3%A9'/>")), "#000000/none");
  // Where the use gives no size, the symbol's own width and height count.
  SvgTree sized = draw(
      "<symbol id='s' viewBox='0 0 1 1' width='5' height='5'><path id='p' d='M0 0H1V1'/></symbol><use "
      "href='#s'/>");
  EXPECT_EQ(text_of(sized.find("p")->transform), "5 0 0 5 0 0");
}

}  // namespace
}  // namespace purnel
