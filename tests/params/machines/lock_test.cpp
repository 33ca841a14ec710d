/*
 * Checks how lock stitches are read from text and from JSON, comparing them by writing the result
 * back as text. Both ways share the same defaults and ranges, and a value that can't be read
 * refuses the whole lock.
 */
#include "params/machines/lock.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

namespace purnel {
namespace {

TEST(Lock, ReadsTextAndBringsValuesIntoRange) {
  struct Case {
    std::string_view text;
    std::string_view expected;
  };
  // Lengths are held between 0.2 and 2. Counts are rounded up to whole rounds, of four for back
  // and three for triangle, and end at 12: a triangle's 7 becomes 9, and back's 3 becomes 4. An
  // infinite length gives the default, while a count that doesn't fit 32 bits is refused.
  const Case cases[] = {
      {"back", "back:0.4:4"},
      {" Triangle ", "triangle:0.4:6"},
      {"off", "none"},
      {"none:0.5:3", "none"},
      {"back:0.6", "back:0.6:4"},
      {"triangle:0.5:3", "triangle:0.5:3"},
      {"triangle:0.5:7", "triangle:0.5:9"},
      {"back:0.1:3", "back:0.2:4"},
      {"back:5:20", "back:2:12"},
      {"back:0.4:4294967295", "back:0.4:12"},
      {"back:inf:4", "back:0.4:4"},
      {"back:0.4:+4:whatever", "back:0.4:4"},
      {"triangle::3", "nothing"},
      {"back:0.4:", "nothing"},
      {"back:0.4:-4", "nothing"},
      {"back:0.4:4294967296", "nothing"},
      {"cross:0.4:4", "nothing"},
      {"", "nothing"},
  };
  for (const Case& c : cases) {
    std::optional<LockSpec> lock = parse_lock_spec(c.text);
    EXPECT_EQ(lock ? lock_spec_text(*lock) : "nothing", c.expected) << c.text;
  }
}

TEST(Lock, ReadsJson) {
  struct Case {
    const char* json;
    std::string_view expected;
  };
  // A missing member takes its default, which for the count depends on the style. The count has to
  // be a JSON integer, so 4.0 is refused.
  const Case cases[] = {
      {R"("triangle:0.5:3")", "triangle:0.5:3"},
      {R"({"count": 7})", "back:0.4:8"},
      {R"({"style": "triangle"})", "triangle:0.4:6"},
      {R"({"length_mm": 1})", "back:1:4"},
      {R"({"count": -1})", "nothing"},
      {R"({"count": 4.0})", "nothing"},
      {R"({"count": 4294967296})", "nothing"},
      {R"({"style": 3})", "nothing"},
      {R"({"length_mm": "1"})", "nothing"},
      {"null", "nothing"},
  };
  for (const Case& c : cases) {
    std::optional<LockSpec> lock = lock_spec_from_json(nlohmann::json::parse(c.json));
    EXPECT_EQ(lock ? lock_spec_text(*lock) : "nothing", c.expected) << c.json;
  }
}

}  // namespace
}  // namespace purnel
