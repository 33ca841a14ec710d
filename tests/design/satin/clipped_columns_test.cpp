#include "design/satin/clipped_columns.h"

#include <gtest/gtest.h>

#include "design/satin/satin_parts.h"
#include "document/document.h"
#include "geom/polygons/shapes.h"
#include "geom/ring.h"

namespace purnel {
namespace {

TEST(ClippedColumns, CoverWhatIsSeenOfALine) {
  struct Case {
    std::string clip, line, area;
    std::size_t columns;
  };
  const std::string disc = "<circle cx='30' cy='30' r='20'/>", left = "<rect width='30' height='60'/>";
  const std::string stripe = " stroke-width='5' d='M-9 30H70'", band = "M-9 27.5H70V32.5H-9Z";
  const Case cases[] = {
      {disc, stripe, band, 1},
      {disc, " id='satin'" + stripe, band, 1},
      {disc, " stroke-width='5' d='M-9 16H70'", "M-9 13.5H70V18.5H-9Z", 1},
      {"<path d='M20 0H50L40 60H10Z'/>", stripe, band, 1},
      {"<path d='M0 0H55L5 60H0Z'/>", stripe, band, 1},
      {"<path d='M0 25L50 30L0 35Z'/>", stripe, band, 1},
      // The middle of the line lies outside for a while.
      {"<path d='M9 0H20L30 31L40 0H50V60H9Z'/>", stripe, band, 1},
      {"<path d='M0 0H30V30H60V60H0Z'/>", stripe, band, 2},
      {"<path d='M0 0H60V60H0ZM20 29V31H40V29Z'/>", stripe, band, 4},
      // Its edge runs along the stitches.
      {"<path d='M20 9H40V20H29V30H40V50H20Z'/>", " stroke-width='30' d='M30 0V60'", "M15 0H45V60H15Z", 3},
      {left, " stroke-width='8' d='M30 10V50'", "M26 10H34V50H26Z", 1},
      {left, " stroke-width='20' stroke-linecap='round' d='M30 30h0'", "M30 20a10 10 0 0 0 0 20z", 1},
      {"<rect x='12' width='48' height='60'/>", " stroke-width='5' d='M10 40L30 20L50 40'",
       "M8.2 38.2L30 16.5L51.8 38.2L48.2 41.8L30 23.5L11.8 41.8Z", 1},
  };
  for (const auto& [clip, line, area, columns] : cases) {
    const Document document = document_from_svg(
        "<svg width='60mm' height='60mm' viewBox='0 0 60 60'><clipPath id='c'>" + clip +
            "</clipPath><clipPath id='d'><rect width='48' height='60'/></clipPath><g clip-path='url(#d)'>"
            "<g clip-path='url(#c)'><path fill='none' stroke='red'" +
            line + "/><path d='" + area + "'/></g></g></svg>",
        "");
    ASSERT_EQ(document.objects.size(), 2u) << clip << line;
    const std::vector<SatinPart> parts = satin_parts(document.objects[0]);
    EXPECT_EQ(parts.size(), columns) << clip << line;
    Shape sewn;
    for (const SatinPart& part : parts)
      std::ranges::move(column_outline(std::get<SatinColumn>(part).column), std::back_inserter(sewn));
    sewn = normalize_shape(sewn, FillRule::EvenOdd);
    const Shape& seen = document.objects[1].outline.rings;
    for (const Shape& wrong :
         {subtract_shapes(seen, FillRule::EvenOdd, sewn),
          subtract_shapes(sewn, FillRule::NonZero, normalize_shape(seen, FillRule::EvenOdd))})
      EXPECT_TRUE(offset_normalized(wrong, -2.5).empty()) << clip << line;
  }
}

TEST(ClippedColumns, AFillTakesTheirPlaceWhereBothSidesOfANarrowShapeWouldBeSewnOnEachOther) {
  const std::string shapes = "d='M5 5H35V35H5ZM5 45H35V50H5Z'";
  const Document document = document_from_svg(
      "<svg width='60mm' height='60mm' viewBox='0 0 60 60'><clipPath id='c'><path " + shapes +
          "/></clipPath><path clip-path='url(#c)' fill='none' stroke='red' stroke-width='8' " + shapes +
          "/></svg>",
      "");
  ASSERT_EQ(document.objects.size(), 1u);
  std::vector<SatinPart> parts = satin_parts(document.objects[0]);
  const auto fill = std::ranges::find_if(
      parts, [](const SatinPart& part) { return std::holds_alternative<SatinFill>(part); });
  ASSERT_NE(fill, parts.end());
  EXPECT_NEAR(shape_area(std::get<SatinFill>(*fill).rings), 300 * 50, 200);
  EXPECT_EQ(parts.size(), 2u) << "the square has a border of satin";
}

}  // namespace
}  // namespace purnel
