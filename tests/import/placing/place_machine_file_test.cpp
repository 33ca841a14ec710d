#include <gtest/gtest.h>

#include <cmath>

#include "base/error.h"
#include "formats/dst.h"
#include "import/place.h"

namespace purnel {
namespace {

/// Two threads, the second one's stitches 10 mm to the right of the first one's. Their middle lies between
/// two steps of the needle.
Bytes two_threads() {
  using Kind = MachineStitchKind;
  std::vector<MachineStitch> stitches{
      {0, 0, Kind::Stitch}, {20, 0, Kind::Stitch},  {20, 30, Kind::Stitch}, {20, 30, Kind::ColorChange},
      {100, 0, Kind::Jump}, {100, 0, Kind::Stitch}, {121, 0, Kind::Stitch}, {121, 0, Kind::End}};
  return write_dst("x", stitches);
}

Document empty_page() {
  return document_from_svg(
      "<svg xmlns='http://www.w3.org/2000/svg' width='100mm' height='100mm' viewBox='-50 -50 100 100'></svg>",
      "");
}

TEST(PlaceMachineFile, KeepsItsStitchesInAGroupNamedAfterIt) {
  Document document = empty_page();
  std::vector<std::size_t> places = place_file(document, two_threads(), "dst", " Rose & fill, small ", {});
  ASSERT_EQ(places, (std::vector<std::size_t>{0, 1}));
  const DesignObject& first = document.objects[0];
  EXPECT_EQ(first.params.kind, StitchKind::Manual);
  EXPECT_EQ(first.groups, (std::vector<std::string>{"Rose_small", "color_1"}));
  EXPECT_EQ(document.group_names.at("Rose_small"), "Rose & fill, small");
  const Polyline& line = first.outline.lines.at(0).points;
  ASSERT_EQ(line.size(), 3U);
  EXPECT_LT(distance(line[1] - line[0], Point{20, 0}), 1e-6);
  EXPECT_LT(distance(line[2] - line[0], Point{20, 30}), 1e-6);
  EXPECT_LT(distance(document.objects[1].outline.lines.at(0).points[0] - line[0], Point{100, 0}), 1e-6);

  EXPECT_NEAR(line[0].x, std::round(line[0].x), 1e-4);

  // Once more: what is there stays.
  places = place_file(document, two_threads(), "dst", "2024 logo", {{20, -10}, {}, {}});
  EXPECT_EQ(places, (std::vector<std::size_t>{2, 3}));
  EXPECT_EQ(document.objects[0].uid, 0U);
  EXPECT_EQ(document.objects[2].groups.at(0), "placed_2024_logo");
  Point moved =
      document.objects[2].outline.lines.at(0).points[0] - document.objects[0].outline.lines.at(0).points[0];
  EXPECT_LT(distance(moved, Point{200, -100}), 1e-6);
}

TEST(PlaceMachineFile, NeedsStitches) {
  Document document = empty_page();
  MachineStitch end{0, 0, MachineStitchKind::End};
  try {
    place_file(document, write_dst("x", {&end, 1}), "dst", "x", {});
    ADD_FAILURE();
  } catch (const Error& error) {
    EXPECT_EQ(error.message(), "the DST file has no stitches in it");
  }
}

}  // namespace
}  // namespace purnel
