#include "document/editing/transform_objects.h"

#include <gtest/gtest.h>

#include "base/error.h"
#include "support/error_of.h"
#include "support/letterings.h"

namespace purnel {
namespace {

constexpr Transform quarter_turn{0, 1, -1, 0, 0, 0};

TEST(TransformObjects, WorksInTheFrameOfTheDesign) {
  Document document = design_of(
      "<g transform='scale(2 3) rotate(20)'><rect width='9' height='5' stroke='red' "
      "transform='skewX(9)'/></g>"
      "<rect x='50' width='9' height='5'/>");
  std::vector<DesignObject> before = document.objects;
  Transform transform = Transform{1, 0, 0, 1, 30, -70} * quarter_turn;
  transform_objects(document, {1, 99}, transform);
  const std::vector<DesignObject>& after = document.objects;
  EXPECT_NEAR(distance(after.at(0).outline.rings[0][2], transform(before[0].outline.rings[0][2])), 0, 0.01);
  EXPECT_NEAR(
      distance(after.at(1).outline.lines[0].points[2], transform(before[1].outline.lines[0].points[2])), 0,
      0.01);
  EXPECT_EQ(after.at(2).outline.rings, before[2].outline.rings);
  EXPECT_EQ(after[0].params.angle, 90);
  EXPECT_EQ(after[1].params.angle, std::nullopt);
  EXPECT_THROW(transform_objects(document, {0}, {1e-13, 0, 0, 1, 0, 0}), Error);
}

TEST(TransformObjects, IsNotOverruledByStyle) {
  const std::pair<std::string, std::string> cases[] = {
      {"", "style='fill:red; Transform:rotate(10deg)!important;stroke:none' transform='scale(3)'"},
      {"", "transform='rotate(10)' transform-origin='50% 20'"},
      {"rect{transform:translate(5px,9px)!important}", ""},
      {"*{transform-box:fill-box;transform-origin:center}", "transform='rotate(10)'"}};
  for (const auto& [rules, attributes] : cases) {
    Document document = design_of("<style>" + rules + "</style><g transform='scale(2 3)'><rect x='9' " +
                                  attributes + " width='9' height='5'/></g>");
    DesignObject before = document.objects.at(0);
    transform_objects(document, {0}, quarter_turn);
    transform_objects(document, {0}, quarter_turn);
    EXPECT_LT(distance(document.objects.at(0).outline.rings[0][2], -before.outline.rings[0][2]), 0.01)
        << rules << attributes;
    EXPECT_EQ(document.objects[0].svg_rgb, before.svg_rgb);
  }
}

TEST(TransformObjects, CannotMoveWhatOnlyCopiesShow) {
  Document document =
      design_of("<defs><rect id='box_fill' width='9' height='5'/></defs><use href='#box_fill'/>");
  EXPECT_EQ(error_of([&] { transform_objects(document, {0}, quarter_turn); }),
            "box_fill isn't drawn (hidden?)");
}

TEST(TransformObjects, BringsSettingsAndStitchesAlong) {
  Document document = design_of(
      "<rect width='9' height='5' data-purnel-stitches='0,0 100,0'/><path d='M0 0h9' fill='none' "
      "stroke='red'/>");
  document.objects[0].params.angle = 10;
  document.objects[0].params.guide = {{{1, 0, {}, {}}, {2, 0, {}, {}}}};
  document.objects[0].params.via = {{{1, 0, {}, {}}}};
  document.objects[1].params.satin_position = 30;

  transform_objects(document, {0}, quarter_turn);
  EXPECT_EQ(document.objects[0].params.angle, -80);
  EXPECT_EQ(document.objects[0].params.guide->back(), (LinePoint{0, 2, {}, {}}));
  EXPECT_EQ(document.objects[0].params.via->back(), (LinePoint{1, 0, {}, {}}));
  EXPECT_EQ(document.objects[0].edited->text, "0,0 0,100");

  transform_objects(document, {0, 1}, {-1, 0, 0, 1, 3.4, 0});
  EXPECT_EQ(document.objects[0].params.via->back(), (LinePoint{-0.7, 0, {}, {}}));
  EXPECT_EQ(document.objects[1].params.satin_position, 70);
}

}  // namespace
}  // namespace purnel
