#include "import/tracing/sewing_order.h"

#include <gtest/gtest.h>

#include "import/tracing/items.h"

namespace purnel {
namespace {

using Numbers = std::vector<std::size_t>;

/// Far from the squares of other numbers.
TracedItem square(double side, Rgb colour, std::size_t number) {
  return region({rectangle(static_cast<double>(number) * 500, 0, side, side)}, colour, number);
}

Numbers order_of(std::vector<TracedItem> items, bool region_mode = false) {
  Numbers numbers;
  for (const TracedItem& item : order_traced_shapes(std::move(items), region_mode))
    numbers.push_back(item.source_index);
  return numbers;
}

TEST(SewingOrder, TakesTheLargestColourFirstAsOneItem) {
  EXPECT_EQ(order_of({}), Numbers());
  EXPECT_EQ(order_of({square(120, red, 0), square(200, blue, 1), square(160, red, 2)}), (Numbers{0, 1}));
  EXPECT_EQ(order_of({square(120, red, 0), square(201, blue, 1), square(160, red, 2)}), (Numbers{1, 0}));
  const TracedItem both = order_traced_shapes({square(120, red, 0), square(160, red, 1)}, false).at(0);
  EXPECT_EQ(both.path.size(), 10U);
  EXPECT_EQ(both.bounds, (Box{{0, 0}, {660, 160}}));
}

TEST(SewingOrder, KeepsTheThreadOfTheDetailsForLast) {
  TracedItem line = region({}, red, 2), longer = region({}, black, 3);
  line.kind = longer.kind = TracedItem::Kind::RoundLine;
  EXPECT_EQ(order_of({longer, square(300, red, 0), square(200, blue, 1), line}), (Numbers{1, 0, 2, 3}));
}

TEST(SewingOrder, KeepsTheStackInRegionMode) {
  const std::vector items = {region({rectangle(0, 0, 200, 200)}, red, 0),
                             region({rectangle(100, 0, 300, 300)}, blue, 1),
                             region({rectangle(300, 0, 200, 200)}, red, 2), square(150, red, 3)};
  EXPECT_EQ(order_of(items, true), (Numbers{0, 3, 1, 2}));
}

TEST(SewingOrder, MarksStripsForSatinAndSewsAFrameLast) {
  using Layer = TracedItem::Layer;
  const std::vector<TracedItem> ordered = order_traced_shapes(
      {region({rectangle(0, 0, 700, 700), rectangle(30, 30, 640, 640)}, red, 0),
       region({rectangle(100, 100, 400, 30)}, red, 1), region({rectangle(100, 200, 400, 4)}, red, 2),
       region({rectangle(100, 300, 300, 300)}, red, 3),
       // Their mean widths are 4.95 and 5.04 mm. The blue one borders on the frame.
       region({rectangle(520, 50, 54, 600)}, red, 4), region({rectangle(615, 50, 55, 600)}, blue, 5),
       // A T that is thin on the whole, but its bar is a column of 7 mm.
       region({{{800, 0}, {1000, 0}, {1000, 70}, {920, 70}, {920, 900}, {880, 900}, {880, 70}, {800, 70}}},
              black, 6)},
      false);
  std::vector<std::tuple<std::size_t, Layer, bool>> marks;
  for (const TracedItem& item : ordered) marks.emplace_back(item.source_index, item.layer, item.satin);
  EXPECT_EQ(marks, (decltype(marks){{5, Layer::Areas, false},
                                    {3, Layer::Areas, false},
                                    {1, Layer::Details, true},
                                    {2, Layer::Details, false},
                                    {4, Layer::Details, true},
                                    {6, Layer::Details, false},
                                    {0, Layer::Frames, true}}));
}

TEST(SewingOrder, SewsTheInsideOfALetterWithTheGroundUnlessItsThreadIsNeededOnAnotherArea) {
  const Ring letter = rectangle(20, 20, 36, 88), inside = rectangle(34, 34, 8, 60),
             blue_area = rectangle(100, 50, 200, 200), blue_line = rectangle(400, 100, 10, 100),
             red_line = rectangle(150, 100, 10, 100);
  std::vector<TracedItem> items = {region({rectangle(0, 0, 600, 300), letter, blue_area, blue_line}, red, 0),
                                   region({letter, inside}, black, 1), region({inside}, red, 2),
                                   region({blue_area, red_line}, blue, 3), region({blue_line}, blue, 4)};
  EXPECT_EQ(order_of(items), (Numbers{0, 2, 3, 4, 1}));
  items.push_back(region({red_line}, red, 5));
  EXPECT_EQ(order_of(items), (Numbers{0, 3, 4, 1, 2}));
}

TEST(SewingOrder, SewsAMarkAfterTheBroadStripAroundIt) {
  // By itself the one would be sewn with the areas, and the other with the thread that is in the needle.
  for (const Ring& mark : {rectangle(100, 100, 10, 10), rectangle(100, 100, 6, 60)})
    EXPECT_EQ(order_of({region({mark}, red, 0), region({rectangle(80, 0, 50, 800), mark}, black, 1),
                        square(300, red, 2)}),
              (Numbers{2, 1, 0}));
}

TEST(SewingOrder, SewsWhatShowsTheGroundThroughABroadShapeWithTheGround) {
  const Ring head = rectangle(100, 100, 200, 200), eye = rectangle(150, 150, 10, 10);
  EXPECT_EQ(order_of({region({rectangle(0, 0, 600, 600), head}, red, 0), region({head, eye}, black, 1),
                      region({eye}, red, 2)}),
            (Numbers{0, 1}));
}

TEST(SewingOrder, TakesNoInsideOfALetterForADotOfTheRimAroundIt) {
  const Ring sea = rectangle(30, 30, 540, 540), ground = rectangle(80, 80, 440, 300),
             letter = rectangle(100, 100, 80, 90), inside = rectangle(120, 120, 40, 50);
  EXPECT_EQ(order_of({region({rectangle(0, 0, 600, 600), sea}, red, 0), region({sea, ground}, blue, 1),
                      region({ground, letter}, red, 2), region({letter, inside}, black, 3),
                      region({inside}, red, 4)}),
            (Numbers{1, 2, 3, 0}));
}

TEST(SewingOrder, SewsADrawingInSatinWhoseLinesMeet) {
  for (int panes : {2, 4}) {
    Shape window = {rectangle(0, 0, 10 + 100 * panes, 10 + 100 * panes)};
    for (int i = 0; i < panes * panes; ++i)
      window.push_back(rectangle(10 + 100 * (i % panes), 10 + 100 * (i / panes), 90, 90));
    EXPECT_TRUE(order_traced_shapes({region(window, black)}, false).at(0).satin) << panes;
  }
}

TEST(SewingOrder, SewsADrawingAsAFillWhereSatinWouldLeaveAHole) {
  // In the middle of a column along the line below it, the block would lose a corner.
  const Ring around_block = {{20, 20},  {380, 20}, {380, 100}, {135, 100},
                             {135, 60}, {60, 60},  {60, 100},  {20, 100}};
  EXPECT_FALSE(order_traced_shapes({region({rectangle(0, 0, 400, 310), around_block,
                                            rectangle(20, 120, 50, 100), rectangle(100, 120, 280, 100),
                                            rectangle(20, 240, 178, 50), rectangle(210, 240, 178, 50)},
                                           black)},
                                   false)
                   .at(0)
                   .satin);
}

TEST(SewingOrder, SewsABoldWordInSatinThroughoutButNoEmblemBesideIt) {
  auto arch = [](double x) {
    return region({{{x, 0},
                    {x + 75, 0},
                    {x + 75, 120},
                    {x + 50, 120},
                    {x + 50, 25},
                    {x + 25, 25},
                    {x + 25, 120},
                    {x, 120}}},
                  red, 1);
  };
  // By itself the "o" would be a fill, and its dot.
  const std::vector<TracedItem> ordered = order_traced_shapes(
      {region({rectangle(0, 0, 120, 120), rectangle(4, 10, 2, 100), rectangle(10, 10, 2, 100),
               rectangle(16, 10, 2, 100)},
              red, 0),
       arch(150), region({rectangle(245, 45, 75, 75), rectangle(270, 70, 25, 25)}, red, 1),
       region({rectangle(270, 5, 28, 28)}, red, 1), arch(340)},
      false);
  ASSERT_EQ(ordered.size(), 2U);
  EXPECT_EQ(ordered[0].source_index, 0U);
  EXPECT_FALSE(ordered[0].satin);
  EXPECT_TRUE(ordered[1].satin);
}

TEST(SewingOrder, SewsAWordAsFillsWhenOneLetterIsTooWideForSatin) {
  auto arch = [](double x, double width, double foot) {
    return region({{{x, 0},
                    {x + width, 0},
                    {x + width, 240},
                    {x + width - 45, 240},
                    {x + width - 45, 45},
                    {x + 45, 45},
                    {x + 45, 240 - foot},
                    {x + foot, 240 - foot},
                    {x + foot, 240},
                    {x, 240}}},
                  red);
  };
  for (double foot : {78, 82}) {
    const std::vector<TracedItem> ordered =
        order_traced_shapes({arch(0, 150, 45), arch(190, 170, foot), arch(400, 150, 45)}, false);
    ASSERT_EQ(ordered.size(), 1U);
    EXPECT_EQ(ordered[0].satin, foot == 78);
  }
}

TEST(SewingOrder, KeepsTheThreadOfALettersAccentForLast) {
  EXPECT_EQ(
      order_of({square(300, black, 0), square(200, red, 1), region({rectangle(0, -150, 10, 31)}, black, 2),
                region({rectangle(-2, -158, 15, 4)}, black, 3)}),
      (Numbers{1, 0, 2, 3}));
}

TEST(SewingOrder, SewsAStickersWhiteBorderFirstButAWhiteRimLate) {
  for (const auto& [width, order] : {std::pair(40.0, Numbers{0, 2, 1}), std::pair(10.0, Numbers{2, 0, 1})}) {
    const Ring inside = rectangle(width, width, 700 - 2 * width, 700 - 2 * width);
    EXPECT_EQ(order_of({region({rectangle(0, 0, 700, 700), inside}, paper_white, 0),
                        region({inside, rectangle(width + 6, width + 6, 688 - 2 * width, 688 - 2 * width)},
                               black, 1),
                        region({rectangle(250, 250, 200, 200)}, red, 2)}),
              order);
  }
}

TEST(SewingOrder, LaysLinesOnAFrameAndNothingUnderASpeckledArea) {
  TracedItem line = region({}, blue, 0);
  line.kind = TracedItem::Kind::RoundLine;
  Shape speckled = {rectangle(100, 100, 600, 150)};
  for (int i = 0; i < 60; ++i)
    speckled.push_back(rectangle(115 + 40 * (i % 15), 115 + 37 * (i / 15), 10, 10));
  EXPECT_EQ(order_of({line, region({rectangle(0, 0, 800, 400), rectangle(30, 30, 740, 340)}, red, 1),
                      region({rectangle(200, 260, 100, 100)}, red, 2), region(speckled, black, 3)}),
            (Numbers{3, 2, 1, 0}));
}

TEST(SewingOrder, TurnsFillsAlongTheirShapeAndAwayFromNeighbours) {
  const Ring open_above = {{0, 0},   {150, 0}, {150, 200}, {250, 200},
                           {250, 0}, {400, 0}, {400, 400}, {0, 400}};
  EXPECT_EQ(order_traced_shapes({region({open_above}, red)}, false).at(0).fill_angle, 90);

  const std::vector<TracedItem> ordered = order_traced_shapes(
      {square(300, red, 0), region({rectangle(310, 0, 200, 200)}, blue), square(150, black, 2)}, false);
  EXPECT_EQ(ordered.at(0).fill_angle, std::nullopt);
  EXPECT_EQ(ordered.at(1).fill_angle, 45);
  EXPECT_EQ(ordered.at(2).fill_angle, std::nullopt);
}

}  // namespace
}  // namespace purnel
