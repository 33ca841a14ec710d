#include "design/order/sewing_order.h"

#include <gtest/gtest.h>

#include <functional>
#include <random>
#include <set>

#include "base/budget.h"
#include "design/compile.h"
#include "design/drawing.h"
#include "design/objects/object_bounds.h"
#include "geom/box.h"

namespace purnel {
namespace {

using Order = std::vector<std::size_t>;

Order order_of(const std::vector<DesignObject>& objects, const PlanSettings& settings) {
  return sewing_order(objects, settings).objects;
}

DesignObject dash(double x, double y, Rgb thread = red) {
  DesignObject object = lines(StitchKind::Manual, {{{x, y}, {x + 30, y}}}, thread);
  object.outline.width = 4;
  return object;
}

DesignObject patch(double x, double y, Rgb thread = red) {
  return area(StitchKind::Fill, {rectangle(x, y, 20, 20)}, thread);
}

TEST(Layering, ObjectsMovePastThoseTheyDoNotTouch) {
  for (auto [y, order] : {std::pair{150.0, Order{0, 2, 1}}, {240, {0, 2, 1}}, {242, {0, 1, 2}}}) {
    EXPECT_EQ(order_of({dash(50, 50), dash(50, y, blue), dash(50, 250)}, {}), order) << y;
  }
}

TEST(Layering, GoesByShapesAndNotByBoxes) {
  DesignObject frame = area(StitchKind::Fill, {rectangle(0, 0, 200, 200), rectangle(10, 10, 180, 180)}, blue);
  EXPECT_EQ(order_of({patch(500, 0), frame, patch(90, 90)}, {}), (Order{0, 1, 2}));
  frame.outline.fill_rule = FillRule::EvenOdd;
  EXPECT_EQ(order_of({patch(500, 0), frame, patch(90, 90)}, {}), (Order{0, 2, 1}));
}

TEST(Layering, HandPlacedStitchesCountWhereTheyLie) {
  DesignObject strayed = sewn_by_hand(patch(0, 0, blue), {{150, 10}, {250, 10}});
  EXPECT_EQ(order_of({patch(500, 0), strayed, patch(200, 0)}, {}), (Order{0, 1, 2}));
  EXPECT_EQ(order_of({patch(500, 0), strayed, patch(0, 0)}, {}), (Order{0, 2, 1}));
}

TEST(Layering, FollowsWhatObjectsAskFor) {
  struct Case {
    std::size_t object;
    std::function<void(Params&)> ask;
    Order order;
  };
  for (const Case& c : {
           Case{1, [](Params&) {}, {0, 2, 1, 3}},
           Case{1, [](Params& params) { params.keep = true; }, {0, 1, 3, 2}},
           Case{2, [](Params& params) { params.stop = true; }, {0, 1, 2, 3}},
           Case{1, [](Params& params) { params.join.emplace(); }, {0, 1, 2, 3}},
           Case{0, [](Params& params) { params.kind = StitchKind::Tartan; }, {0, 1, 3, 2}},
           Case{0,
                [](Params& params) {
                  params.colors = {{red, blue}};
                },
                {0, 1, 3, 2}},
       }) {
    std::vector objects{patch(0, 0), patch(100, 0, blue), patch(200, 0), patch(300, 0, blue)};
    c.ask(objects[c.object].params);
    EXPECT_EQ(order_of(objects, {}), c.order);
  }
}

TEST(SewingOrder, WhatTouchesStaysInOrderInAnyCrowd) {
  std::mt19937 random(7);
  for (unsigned threads : {1, 4}) {
    for (int count : {120, 400}) {
      std::vector<DesignObject> objects;
      for (int i = 0; i < count; ++i) {
        Rgb thread = rgb_from_number(static_cast<std::uint32_t>(random() % threads));
        auto place = [&] { return static_cast<double>(random() % 400); };
        double x = place();
        objects.push_back(patch(x, place(), thread));
      }
      for (bool cap : {false, true}) {
        PlanSettings settings;
        settings.cap_order = cap;
        Order order = order_of(objects, settings);
        ASSERT_EQ(std::set(order.begin(), order.end()).size(), objects.size());
        EXPECT_FALSE(std::ranges::is_sorted(order));
        for (std::size_t i = 0; i < order.size(); ++i) {
          for (std::size_t j = i + 1; j < order.size(); ++j) {
            if (order[i] < order[j]) continue;
            ASSERT_GT(box_gap(object_bounds(objects[order[i]]), object_bounds(objects[order[j]])),
                      cap ? 0 : 5);
          }
        }
      }
    }
  }
}

TEST(SewingOrder, StaysAsDrawnWithANoteWhenItTakesTooMuch) {
  std::vector<DesignObject> objects;
  for (int i = 0; i < 20; ++i) objects.push_back(hard_to_compare(50 * (i % 2)));
  EXPECT_FALSE(std::ranges::is_sorted(order_of(objects, {})));
  Budget budget(3e6, "too much");
  StitchedDesign design = compile_design("", objects, {});
  EXPECT_TRUE(std::ranges::is_sorted(design.order));
  EXPECT_TRUE(design.notes.at(0).text.starts_with("Finding a better order takes too much work"));
}

TEST(OrderRuns, ReversesStretchesInRunsOfUpTo300) {
  // Nearest first goes right, back to the left and right again.
  for (auto [count, start] : {std::pair{300, Order{0, 2, 1, 3}}, {301, {0, 1, 2, 3}}}) {
    std::vector objects{patch(0, 0), patch(60, 0), patch(-70, 0)};
    for (int i = 3; i < count; ++i) objects.push_back(patch(100 * i, 0));
    Order order = order_of(objects, {});
    order.resize(4);
    EXPECT_EQ(order, start) << count;
  }
}

TEST(OrderRuns, AnObjectThatAsksForATrimEndsTheRun) {
  std::vector objects{patch(0, 0), patch(200, 0), patch(100, 0)};
  EXPECT_EQ(order_of(objects, {}), (Order{0, 2, 1}));
  objects[2].params.trim = true;
  EXPECT_EQ(order_of(objects, {}), (Order{0, 1, 2}));
}

TEST(CapOrder, GoesOutwardsAndUpwardsWithTheThreadInTheNeedle) {
  PlanSettings settings;
  settings.cap_order = true;
  std::vector objects{patch(-300, 0), patch(300, 0), patch(0, -100), patch(0, 0)};
  EXPECT_EQ(order_of(objects, settings), (Order{3, 2, 0, 1}));
  objects[2].thread_rgb = blue;
  EXPECT_EQ(order_of(objects, settings), (Order{3, 0, 1, 2}));
  objects[1].params.stop = true;
  EXPECT_EQ(order_of(objects, settings), (Order{0, 1, 3, 2}));
  objects[2].params.keep = true;
  EXPECT_EQ(order_of(objects, settings), (Order{0, 1, 2, 3}));
}

}  // namespace
}  // namespace purnel
