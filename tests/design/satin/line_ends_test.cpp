/*
 * Checks which ground satin covers when broad stroked SVG lines become columns. Each drawing is
 * parsed into a document, its first object is split into satin parts, and the outlines of those
 * columns are united into one shape that single points are tested against. A second test looks at
 * the rungs themselves, comparing a stepped line with a straight one.
 */
#include <gtest/gtest.h>

#include "design/satin/satin_parts.h"
#include "document/document.h"
#include "geom/polygons/shapes.h"
#include "geom/winding.h"

namespace purnel {
namespace {

/// What satin covers of a line that is 10 mm wide.
Shape sewn_area(const DesignObject& object) {
  std::vector<Shape> columns;
  for (const SatinPart& part : satin_parts(object)) {
    // Throws if a part is a fill, so a line that stops being satin fails the test here. A closed
    // column has a hole to keep, hence the even-odd rule.
    const Column& column = std::get<SatinColumn>(part).column;
    columns.push_back(
        normalize_shape(column_outline(column), column.closed ? FillRule::EvenOdd : FillRule::NonZero));
  }
  return union_shapes(columns);
}

TEST(LineEnds, BroadLinesEndAndTurnAsTheyAreDrawn) {
  struct Case {
    std::string line;
    std::vector<Point> sewn, bare;
  };
  const std::string straight = "d='M30 30H60' stroke-linecap=", corner = "d='M30 60V30H60' stroke-linejoin=",
                    hairpin = "d='M30 30H60L30 35' stroke-linejoin=",
                    ring = "d='M30 30H60V60H30z' stroke-linejoin=";
  // A right angle has a mitre ratio of 1 / sin 45° = 1.414, so a limit of 1.5 keeps the point and
  // 1.4 cuts it off. The cut runs along x + y = 55, which puts (28, 28) inside and (27, 27)
  // outside.
  const Case cases[] = {
      {straight + "'butt'", {{59.5, 34}, {30.5, 26}}, {{60.5, 30}, {29.5, 30}}},
      {straight + "'round'", {{64.5, 30}, {25.5, 30}, {63, 33}}, {{64.5, 34.5}, {25.5, 25.5}}},
      {"id='w=.9' " + straight + "'round'", {{59.5, 30}}, {{60.2, 30}}},
      {straight + "'square'", {{64.5, 34.5}, {25.5, 25.5}}, {{65.5, 30}}},
      {"id='satin' " + straight + "'round'", {{64.5, 30}}, {{64.5, 34.5}}},
      {corner + "'miter'", {{25.5, 25.5}}, {{60.5, 30}}},
      {corner + "'miter' stroke-miterlimit='1.5'", {{25.5, 25.5}}, {{60.5, 30}}},
      {corner + "'miter' stroke-miterlimit='1.4'", {{28, 28}}, {{27, 27}}},
      {corner + "'round'", {{26.8, 26.8}}, {{26, 26}}},
      {corner + "'bevel'", {{28, 28}}, {{27, 27}}},
      {ring + "'round'", {{26.8, 26.8}, {63.2, 63.2}}, {{26, 26}, {64, 64}, {45, 45}}},
      {hairpin + "'miter'", {{59, 30}}, {{61.5, 30}}},
      {hairpin + "'round'", {{64, 30}}, {{66, 30}, {29.5, 30}}},
      {"d='M30 30H60H30' stroke-linejoin='round'", {{64, 30}}, {{29.5, 30}}},
      {"d='M30 30H60z' stroke-linejoin='round'", {{64, 30}, {26, 30}}, {}}};
  for (const Case& each : cases) {
    Document document = document_from_svg(
        "<svg width='100mm' height='100mm' viewBox='0 0 100 100'><path fill='none' stroke='red' "
        "stroke-width='10' " +
            each.line + "/></svg>",
        "");
    const Shape area = sewn_area(document.objects.at(0));
    auto is_sewn = [&](Point mm) {
      // Places are given in the drawing's millimetres, while objects are in tenths of a millimetre
      // around the document's centre.
      return shape_contains(area, FillRule::NonZero, 10 * mm - document.center);
    };
    for (Point place : each.sewn)
      EXPECT_TRUE(is_sewn(place)) << each.line << ' ' << place.x << ' ' << place.y;
    for (Point place : each.bare)
      EXPECT_FALSE(is_sewn(place)) << each.line << ' ' << place.x << ' ' << place.y;
  }
}

TEST(LineEnds, StitchesDontFanOutAtAJag) {
  auto untied_rungs = [](const std::string& way) {
    Document document = document_from_svg(
        "<svg width='100mm' height='100mm' viewBox='0 0 100 100'><path fill='none' stroke='red' "
        "stroke-width='10' stroke-linejoin='round' d='M10 50" +
            way + "'/></svg>",
        "");
    const Column column = std::get<SatinColumn>(satin_parts(document.objects.at(0)).at(0)).column;
    return column.rail_a.size() - column.syncs.size();
  };
  // A step of 1 mm must add no rungs without a sync compared with a straight line; a step of 9 mm
  // is a real bend and has to add some.
  EXPECT_EQ(untied_rungs("h30v1h30"), untied_rungs("h60"));
  EXPECT_GT(untied_rungs("h30v9h30"), untied_rungs("h60"));
}

}  // namespace
}  // namespace purnel
