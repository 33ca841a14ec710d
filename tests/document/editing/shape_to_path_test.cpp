#include "document/editing/shape_to_path.h"

#include <gtest/gtest.h>

#include "document/editing/drawn_path.h"
#include "document/editing/transform_objects.h"
#include "document/markup/elements.h"
#include "document/markup/text_edits.h"
#include "support/error_of.h"
#include "support/letterings.h"

namespace purnel {
namespace {

const std::string square = "M0 0 L10 0 L10 10 L0 10 Z";
const std::string rounded_square =
    "M2 0 L8 0 C9.105 0 10 0.895 10 2 L10 8 C10 9.105 9.105 10 8 10 L2 10 C0.895 10 0 9.105 0 8 L0 2 "
    "C0 0.895 0.895 0 2 0 Z";

const XmlNode& element_of(const Document& document, std::size_t index = 0) {
  return document.tree->xml().node(document.objects.at(index).source.element);
}

/// Without its id, into which the settings are written.
std::string element_text(const Document& document) {
  const XmlNode& element = element_of(document);
  return apply_text_edits(document.source, {{0, element.range.start, ""},
                                            attribute_removal(*id_attribute(element), document.source),
                                            {element.range.end, document.source.size(), ""}});
}

void round_all_corners(Document& document, double radius) {
  set_corner_path(document, 0, {drawn_path(document, 0).path, {std::vector(4, radius)}, {}});
}

TEST(ShapeToPath, KeepsAllThatIsNotGeometry) {
  const std::pair<std::string, std::string> cases[] = {
      {"<rect x='0' fill = 'red' a:x='1' width='10' height='10' data-qm-effect='e'><title>t</title></rect>",
       "<path fill = 'red' a:x='1' d=\"" + square + "\"/>"},
      {"<line x='3' x2='4' y2='5' stroke='red'/>", "<path x='3' stroke='red' d=\"M0 0 L4 5\"/>"},
      {"<path data-qm-corners='old' d='m0 0h10v10h-10z' x='1'><title/></path>",
       "<path d='" + square + "' x='1'><title/></path>"},
      {"<path d='M0 0C8 8 -8 8 0 0Z'/>", "<path d='M0 0 C4 4 2 6 0 6 C-2 6 -4 4 0 0 Z'/>"},
      {"<path d='M1 1Z M2 2L2 2Z' stroke='red'/>", "<path d='M2 2 L2 2 Z' stroke='red'/>"}};
  for (const auto& [shape, path] : cases) {
    Document document = design_of("<g transform='rotate(30) scale(2 3)'>" + shape + "</g>");
    set_plain_path(document, 0, drawn_path(document, 0).path);
    EXPECT_EQ(element_text(document), path);
  }
}

TEST(ShapeToPath, RewritesAnElementOnceAndInTheRootsNamespace) {
  Document document = document_from_svg(
      "<s:svg xmlns:s='http://www.w3.org/2000/svg' xmlns='other'><s:rect width='10' height='10' "
      "stroke='red'/></s:svg>",
      "a");
  document.objects.at(1).params.angle = 12;
  set_plain_paths(document, {{1, drawn_path(document, 0).path}, {0, parse_svg_path_data("M0 0h99v99z")}});
  EXPECT_EQ(element_text(document), "<s:path stroke='red' d=\"" + square + "\"/>");
  EXPECT_EQ(document.objects.at(1).params.angle, 12);
  EXPECT_EQ(document.objects[1].uid, 1u);
}

TEST(ShapeToPath, SaysWhatItCannotDo) {
  Document document =
      design_of("<text y='9'>H</text><rect transform='scale(1e-8)' width='1e8' height='1e8'/>");
  BezierPath path = parse_svg_path_data(square);
  EXPECT_EQ(error_of([&] { set_plain_path(document, 1, {}); }), "a path needs at least two points");
  EXPECT_EQ(error_of([&] { set_plain_path(document, 2, path); }), "no object 2");
  EXPECT_EQ(error_of([&] { set_plain_path(document, 0, path); }),
            "lettering is edited as text, not point by point");
  EXPECT_EQ(error_of([&] { set_plain_path(document, 1, path); }), "the object is squashed flat");
}

TEST(RoundedCorners, StandBesideTheirOutline) {
  Document document = design_of("<path d='" + square + "'/>");
  round_all_corners(document, 20);
  EXPECT_EQ(element_text(document),
            "<path d='" + rounded_square + "' data-qm-corners='2 2 2 2;;" + square + "'/>");
  set_corner_path(document, 0, {drawn_path(document, 0).path, {{0, -1}}, {}});
  EXPECT_EQ(element_text(document), "<path d='" + rounded_square + "'/>");
}

TEST(RoundedCorners, StayCircularWhenStretched) {
  Document document = design_of("<rect width='10' height='10'/>");
  round_all_corners(document, 20);
  transform_objects(document, {0}, {0, 3, -3, 0, 0, 0});
  EXPECT_EQ(value_of(element_of(document), "d"), rounded_square);

  transform_objects(document, {0}, {4, 0, 0, 1, 0, 0});
  EXPECT_EQ(value_of(element_of(document), "data-qm-corners"),
            "2 2 2 2;0.000000000 0.500000000 -2.000000000 0.000000000;" + square);
  const std::vector<BezierNode> nodes = drawn_path(document, 0).path.at(0).nodes;
  Point across_arc = nodes.at(2).point - nodes.at(1).point;
  EXPECT_NEAR(std::abs(across_arc.x), 120, 0.1);
  EXPECT_NEAR(std::abs(across_arc.y), 120, 0.1);

  transform_objects(document, {0}, {0.25, 0, 0, 1, 0, 0});
  EXPECT_EQ(value_of(element_of(document), "d"), rounded_square);
}

TEST(RoundedCorners, AreIgnoredWhenTheyDoNotFit) {
  const std::pair<std::string, std::string> cases[] = {
      {"", "3 3 3 3;;" + square}, {"", "2 2 2;;" + square}, {"transform='scale(1 3)'", "2 2 2 2;;" + square}};
  for (const auto& [transform, corners] : cases) {
    Document document =
        design_of("<path " + transform + " d='" + rounded_square + "' data-qm-corners='" + corners + "'/>");
    transform_objects(document, {0}, {2, 0, 0, 1, 0, 0});
    EXPECT_EQ(value_of(element_of(document), "d"), rounded_square);
    EXPECT_EQ(value_of(element_of(document), "data-qm-corners"), corners);
  }
}

}  // namespace
}  // namespace purnel
