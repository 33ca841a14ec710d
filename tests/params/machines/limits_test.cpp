/*
 * Checks how limits are read from JSON, alone and as part of a limits file. Limits that are out of
 * range are moved to the nearest end, values of the wrong type leave the default, and a file that
 * isn't of this format is refused with an Error whose message is compared.
 */
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "base/error.h"
#include "params/machines/limits_file.h"

namespace purnel {
namespace {

TEST(Limits, NumbersAreBroughtIntoTheirRange) {
  CheckLimits expected;
  // The given 5 comes down to 3 and the widest satin's 0 goes up to 3, so the two can meet but not
  // cross.
  expected.narrowest_satin = 3;
  expected.widest_satin = 3;
  expected.narrowest_gap = 0;
  expected.longest_jump = 1;
  expected.thickest_thread = 60;
  expected.hoop_room = 20;
  EXPECT_EQ(limits_from_json(nlohmann::json::parse(R"({"narrowest_satin": 5, "widest_satin": 0,
      "narrowest_gap": -2, "longest_jump": 0.5, "thickest_thread": 100, "hoop_room": 20,
      "smallest_fill": "2", "Shortest_piece": 3, "narrowest_fill": null, "longest_stitch": 5})")),
            expected);
  EXPECT_EQ(limits_from_json(nlohmann::json::parse("[1]")), CheckLimits{});
}

// Gives the message of the error, or "" if the file was read, so a refusal that doesn't happen
// fails the comparison.
std::string fault(std::string_view text) {
  try {
    read_limits_file(as_bytes(text));
  } catch (const Error& error) {
    return error.message();
  }
  return "";
}

TEST(Limits, ReadsFile) {
  LimitsFile file = read_limits_file(as_bytes(R"({"format": "stitch-limits", "units": null, "name": "Mine",
      "limits": {"smallest_fill": 2, "longest_stitch": 5},
      "machine": {"longest_stitch": 100, "shortest_stitch": 10.01,
                  "hoops": [[130, 180], [0, 100], [100], "x", [100, 100, 5], [2000, 2000], [2001, 100]]}})"));
  EXPECT_EQ(file.name, "Mine");
  EXPECT_EQ(file.limits.smallest_fill, 2);
  // The 5 under "limits" is raised to 12.1, whereas the machine's own shortest stitch of 10.01 is
  // dropped below instead of being moved into range.
  EXPECT_EQ(file.limits.longest_stitch, 12.1);
  EXPECT_EQ(file.longest_stitch, 100);
  EXPECT_EQ(file.shortest_stitch, std::nullopt);
  // Bad hoops are left out one by one. A third number is ignored, and 2000 is taken where 2001
  // isn't.
  EXPECT_EQ(file.hoops, (std::vector<HoopSize>{{130, 180}, {100, 100}, {2000, 2000}}));

  file = read_limits_file(as_bytes(R"({"format": "stitch-limits", "name": 3, "machine": [], "limits": 1})"));
  EXPECT_EQ(file.name, std::nullopt);
  EXPECT_EQ(file.limits, CheckLimits{});
}

TEST(Limits, RefusesOtherFiles) {
  const std::string other = "not a stitch limits file (its \"format\" isn't \"stitch-limits\")";
  EXPECT_EQ(fault("[1]"), other);
  EXPECT_EQ(fault(R"({"format": "Stitch-Limits"})"), other);
  EXPECT_EQ(fault(R"({"format": "stitch-limits", "units": "MM"})"), "its units aren't mm");
  EXPECT_EQ(fault(R"({"format": "stitch-limits", "units": 1})"), "its units aren't mm");
  // 1e999 is too large for a double, and a lone 0xff byte isn't UTF-8.
  for (const char* broken : {"", "{\"format\": ", "{\"a\": 1e999}", "\xff"}) {
    EXPECT_TRUE(fault(broken).starts_with("not JSON: ")) << fault(broken);
    // The JSON library puts its exception's name into its messages, which has to be gone here.
    EXPECT_EQ(fault(broken).find("exception"), std::string::npos) << fault(broken);
  }
}

}  // namespace
}  // namespace purnel
