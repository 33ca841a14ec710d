#include "output/objects_map.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

namespace purnel {
namespace {

StitchedDesign two_objects() {
  StitchedDesign design;
  design.blocks.push_back({{{{{0, 0}, {15, 2}, {30, 0}, {60, 0}}}}, {}});
  design.owners = {{{{0, 0}, {2, 3}}}};
  return design;
}

TEST(ObjectsMap, RangesFollowTheObjects) {
  auto ranges = object_command_ranges(two_objects(), "DST", {0, {LockStyle::None, 0.4, 2}});
  ASSERT_EQ(ranges.value().size(), 3U);
  // The jump and two stitches, then two stitches and the trim, then the end.
  const CommandRange& first = (*ranges)[0];
  EXPECT_EQ(first.object, 0U);
  EXPECT_EQ(first.last, 2U);
  EXPECT_EQ(first.first_stitch, 0U);
  EXPECT_EQ(first.last_stitch, 1U);
  const CommandRange& second = (*ranges)[1];
  EXPECT_EQ(second.object, 3U);
  EXPECT_EQ(second.first, 3U);
  EXPECT_EQ(second.last, 5U);
  EXPECT_EQ(second.last_stitch, 3U);
  EXPECT_EQ(second.at, (Point{30, 0}));
  const CommandRange& end = (*ranges)[2];
  EXPECT_EQ(end.object, std::nullopt);
  EXPECT_EQ(end.first_stitch, std::nullopt);

  EXPECT_FALSE(object_command_ranges(two_objects(), "pen", {}));
}

TEST(ObjectsMap, NamesWhatEachRangeSews) {
  Document document;
  document.objects.resize(4);
  document.objects[0].id = document.objects[0].name = "leaf";
  document.objects[3].params.kind = StitchKind::Satin;
  document.objects[3].uid = 3;
  document.settings.lock.style = LockStyle::None;
  nlohmann::json map =
      nlohmann::json::parse(objects_json(document, two_objects(), "PES", "rose.PES").value());
  EXPECT_EQ(map["file"], "rose.PES");
  EXPECT_EQ(map["format"], "pes");
  EXPECT_EQ(map["objects"].dump(),
            R"([{"commands":3,"id":"leaf","index":0,"kind":"fill","name":"leaf","stitches":2},)"
            R"({"commands":3,"id":"","index":3,"kind":"satin","name":"Shape 4","stitches":2}])");
  EXPECT_EQ(map["ranges"][1].dump(),
            R"({"at_mm":[3.0,0.0],"first":3,"first_stitch":2,"last":5,"last_stitch":3,"object":3})");
  EXPECT_EQ(map["ranges"][2].dump(),
            R"({"at_mm":[6.0,0.0],"first":6,"first_stitch":null,"last":6,"last_stitch":null,"object":null})");
  EXPECT_FALSE(objects_json(document, two_objects(), "svg", "rose.svg"));
}

}  // namespace
}  // namespace purnel
