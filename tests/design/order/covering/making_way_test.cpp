#include "design/order/covering/making_way.h"

#include <gtest/gtest.h>

#include "base/budget.h"
#include "design/compile.h"
#include "design/drawing.h"
#include "geom/segment.h"
#include "params/text/settings_text.h"

namespace purnel {
namespace {

/// As a drawing has it, with no word on how it is to be sewn.
DesignObject drawn_line(Polyline points, double width = 5, bool closed = false) {
  StitchKind kind = width < 10 ? StitchKind::Run : StitchKind::Satin;
  DesignObject line = lines(kind, {std::move(points)});
  line.unasked_kind = kind;
  line.satin_by_width = kind == StitchKind::Satin;
  line.outline.width = width;
  line.outline.lines[0].closed = closed;
  return line;
}

DesignObject fill(double x, double y, double width, double height) {
  return area(StitchKind::Fill, {rectangle(x, y, width, height)}, blue);
}

/// With a line on top, which is sewn after the fill in any case.
StitchedDesign sewn(const DesignObject& line, const DesignObject& over, const PlanSettings& settings = {}) {
  return compile_design("", {line, over, drawn_line({{120, 120}, {180, 120}})}, settings);
}

TEST(MakingWay, LinesMakeWayForFillsAtWhoseEdgesTheyCanEnd) {
  const DesignObject sheet = fill(100, 100, 100, 100);
  auto with = [](DesignObject object, const char* settings) {
    object.params = merge_params(object.params, parse_params(settings));
    return object;
  };
  struct Case {
    const char* what;
    DesignObject line, over;
    bool makes_way;
  };
  const Case cases[] = {
      {"across", drawn_line({{50, 150}, {250, 150}}), sheet, true},
      {"a satin across", drawn_line({{50, 150}, {250, 150}}, 20), sheet, true},
      {"at a slant", drawn_line({{50, 60}, {250, 240}}, 12), sheet, true},
      {"at a corner of a ring", drawn_line(rectangle(50, 50, 100, 100), 12, true), sheet, true},
      {"nearly along the edge", drawn_line({{50, 95}, {250, 110}}), sheet, false},
      {"along the edge", drawn_line(rectangle(100, 100, 100, 100), 12, true), sheet, false},
      {"half under the edge", drawn_line({{102, 50}, {102, 250}}, 12), sheet, false},
      {"with an end too short to sew", drawn_line({{92, 150}, {250, 150}}), sheet, false},
      {"under a strip that thread crosses uncut", drawn_line({{50, 150}, {250, 150}}), fill(145, 100, 9, 100),
       false},
      {"across a corner that thread crosses uncut", drawn_line({{54, 154}, {154, 54}}), sheet, false},
      {"a stitch that was asked for", lines(StitchKind::Run, {{{50, 150}, {250, 150}}}), sheet, false},
      {"a line that stays in its place", with(drawn_line({{50, 150}, {250, 150}}), "keep=1"), sheet, false},
      {"a line that starts at a given place", with(drawn_line({{50, 150}, {250, 150}}), "start=0.5"), sheet,
       false},
      {"under open rows", drawn_line({{50, 150}, {250, 150}}), with(sheet, "s=3_u=0"), false},
      {"under crosses", drawn_line({{50, 150}, {250, 150}}), with(sheet, "cross"), false},
  };
  for (const Case& c : cases) {
    EXPECT_EQ(sewn(c.line, c.over).blocks.size(), c.makes_way ? 2U : 3U) << c.what;
  }
  PlanSettings in_full;
  in_full.remove_overlaps = false;
  EXPECT_EQ(sewn(cases[0].line, sheet, in_full).blocks.size(), 3U);
}

TEST(MakingWay, WhatShowsOfALineIsSewnAndNothingOfItOnTheFill) {
  const Box sheet{{100, 100}, {200, 200}};
  for (double width : {5, 15}) {
    const Ring ring = rectangle(50, 50, 100, 100);
    StitchedDesign design = sewn(drawn_line(ring, width, true), fill(100, 100, 100, 100));
    ASSERT_EQ(design.blocks.size(), 2U);
    std::vector<Point> needles;
    for (std::size_t run = 0; run < design.blocks[1].runs.size(); ++run) {
      const Polyline& points = design.blocks[1].runs[run].points;
      for (std::size_t i = 0; i < points.size(); ++i)
        if (design.owner(1, run, i) == 0U) needles.push_back(points[i]);
    }
    for (Point needle : needles) EXPECT_FALSE(holds(grown(sheet, -3), needle)) << needle.x << " " << needle.y;
    for (double along = 0; along < 100; along += 5) {
      for (Point place :
           {Point{50, 50 + along}, {50 + along, 50}, {150, 50 + along / 2}, {50 + along / 2, 150}}) {
        EXPECT_TRUE(std::ranges::any_of(needles, [&](Point needle) { return distance(needle, place) < 20; }))
            << place.x << " " << place.y;
      }
    }
  }
}

TEST(MakingWay, WithoutAChangeToSaveLinesStayWhole) {
  const DesignObject line = drawn_line({{50, 150}, {250, 150}}), sheet = fill(100, 100, 100, 100);
  StitchedDesign design = compile_design("", {line, sheet}, {});
  EXPECT_EQ(design.order, (std::vector<std::size_t>{0, 1}));
  EXPECT_EQ(design.object_stitch_counts[0], compile_design("", {line}, {}).object_stitch_counts[0]);
}

TEST(MakingWay, AClippedLineHidesOthersOnlyWhereItShows) {
  DesignObject band = drawn_line({{50, 160}, {250, 160}}, 100);
  band.thread_rgb = {0, 160, 0};
  band.outline.clipped = {rectangle(50, 160, 200, 50)};
  const std::vector objects{drawn_line({{50, 140}, {250, 140}}, 20), band, fill(180, 100, 40, 300),
                            drawn_line({{50, 250}, {250, 250}}, 20)};
  EXPECT_GT(compile_design("", objects, {}).object_stitch_counts[0], 0U);
}

TEST(MakingWay, APileOfOutlinedBoxesIsNotTooMuchWork) {
  std::vector<DesignObject> boxes;
  for (int i = 0; i < 200; ++i) {
    const double x = 20 * (i % 14), y = 20 * (i * 5 % 14);
    boxes.push_back(fill(x, y, 150, 150));
    boxes.push_back(drawn_line(rectangle(x, y, 150, 150), 5, true));
  }
  Budget budget(3e7, "too much");
  EXPECT_EQ(compile_design("", boxes, {}).blocks.size(), 2U);
}

TEST(MakingWay, ALineIsWholeWhereTheFillOnTopIsLeftOut) {
  const DesignObject line = drawn_line({{50, 150}, {550, 150}});
  DesignObject sheet = fill(100, 100, 400, 400);
  sheet.params = merge_params(sheet.params, parse_params("s=0.1_l=0.3"));
  const std::size_t whole = compile_design("", {line}, {}).object_stitch_counts[0];
  EXPECT_LT(sewn(line, sheet).object_stitch_counts[0], whole);
  Budget budget(1e7, "too much");
  StitchedDesign design = sewn(line, sheet);
  EXPECT_EQ(design.object_stitch_counts[1], 0U);
  EXPECT_EQ(design.object_stitch_counts[0], whole);
}

}  // namespace
}  // namespace purnel
