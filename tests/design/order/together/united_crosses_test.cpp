#include "design/order/together/united_crosses.h"

#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <memory>

#include "design/compile.h"
#include "design/drawing.h"
#include "design/order/together/work_items.h"
#include "document/reading/inheritance.h"

namespace purnel {
namespace {

constexpr double cell = 25;

/// A square of the canvas, or `aside` of one.
DesignObject square(int column, int row, Rgb thread = red, double aside = 0) {
  return area(StitchKind::Cross, {rectangle(column * cell + aside, row * cell + aside, cell, cell)}, thread);
}

TEST(UnitedCrosses, AMotifTakesOneThreadForEachColour) {
  std::vector<DesignObject> squares;
  for (int row = 0; row < 6; ++row)
    for (int column = 0; column < 6; ++column)
      squares.push_back(square(column, row, (column + row) % 2 == 0 ? blue : red));
  const StitchedDesign design = compile_design("", squares, {});
  ASSERT_EQ(design.blocks.size(), 2U);
  for (const ColorBlock& block : design.blocks) EXPECT_EQ(block.runs.size(), 1U);

  // Of two in one cell the later one stays on top.
  squares.push_back(square(1, 0, blue));
  EXPECT_EQ(compile_design("", squares, {}).blocks.back().color, blue);
}

TEST(UnitedCrosses, SquaresWithSomethingOfTheirOwnStayApart) {
  struct Case {
    const char* what;
    std::function<void(DesignObject&)> change;
    std::size_t items;
  };
  WalkContext named;
  named.typed_name = "Eye";
  const Case cases[] = {
      {"nothing", [](DesignObject&) {}, 1},
      {"group", [](DesignObject& object) { object.groups = {"row"}; }, 1},
      {"trim", [](DesignObject& object) { object.params.trim = true; }, 2},
      {"cell", [](DesignObject& object) { object.params.cell = 1; }, 3},
      {"start", [](DesignObject& object) { object.params.start = 0; }, 3},
      {"name", [&](DesignObject& object) { object.source.around = std::make_shared<WalkContext>(named); }, 3},
  };
  for (const Case& c : cases) {
    std::vector<DesignObject> squares = {square(0, 0), square(1, 0), square(2, 0), square(3, 0),
                                         square(4, 0)};
    c.change(squares[2]);
    EXPECT_EQ(work_items(squares, std::vector<std::size_t>{0, 1, 2, 3, 4}).size(), c.items) << c.what;
  }
}

TEST(UnitedCrosses, CrossesOfDifferentSizesKeepTheirOrderWhereTheyMeet) {
  struct Case {
    const char* what;
    CellRun large;  // three times as wide
    bool meet;
  };
  const CrossCells small{cell / 3, {{3, 3, 6}, {4, 3, 6}}};
  for (const Case& c : {
           Case{"on them", {1, 1, 2}, true},
           Case{"right of them", {1, 2, 3}, false},
           Case{"left of them", {1, 0, 1}, false},
           Case{"above them", {0, 1, 2}, false},
           Case{"below them", {2, 1, 2}, false},
           Case{"in a row that reaches them", {1, 0, 5}, true},
       }) {
    EXPECT_EQ(lie_on_each_other(small, {cell, {c.large}}), c.meet) << c.what;
    EXPECT_EQ(lie_on_each_other({cell, {c.large, {9, 9, 10}, {9, 11, 12}}}, small), c.meet) << c.what;
  }
}

TEST(UnitedCrosses, SquaresOnOneSpotTakeNoMoreWorkThanOne) {
  const std::vector<DesignObject> objects(100,
                                          area(StitchKind::Cross, {rectangle(0, 0, 4 * cell, 4 * cell)}));
  const StitchedDesign design = compile_design("", objects, {});
  EXPECT_FALSE(design.left_out(99));
  const std::vector<PlanWorkItem> items = work_items(objects, design.order);
  ASSERT_EQ(items.size(), 1U);
  EXPECT_EQ(items[0].body->outline.rings.size(), 4U);  // the rows
}

TEST(UnitedCrosses, EachObjectHasTheCrossesThatItWouldHaveAlone) {
  const std::vector<DesignObject> objects = {
      square(0, 0, red, cell / 2),                                  // half a cell aside
      area(StitchKind::Cross, {{{100, 0}, {200, 20}, {130, 90}}}),  // no square
      area(StitchKind::Cross, {rectangle(300, 300, 5, 5)}),         // too small for a cross
      area(StitchKind::Cross, {rectangle(8 * cell, 4 * cell, 3 * cell, 2 * cell)}),
  };
  const StitchedDesign design = compile_design("", objects, {});
  EXPECT_TRUE(design.left_out(2));
  std::map<std::size_t, std::size_t> points;
  for (std::size_t run = 0; run < design.blocks.at(0).runs.size(); ++run)
    for (std::size_t i = 0; i < design.blocks[0].runs[run].points.size(); ++i)
      ++points[design.owner(0, run, i).value()];
  for (std::size_t i = 0; i < objects.size(); ++i) {
    const StitchedDesign alone = compile_design("", {objects[i]}, {});
    EXPECT_EQ(points[i], alone.object_stitch_counts[0]) << i;
  }
}

}  // namespace
}  // namespace purnel
