/*
 * Checks the built-in table of machines, the lookup in it, and the reading of single entries and
 * lists from JSON. An entry needs a usable id, a name and at least one hoop, or it is left out.
 * Its other members are optional, and a bad one doesn't cost the entry.
 */
#include "params/machines/machines.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

namespace purnel {
namespace {

// Puts a space behind each hoop, the last one too, so the expected texts end in one.
std::string hoops_text(const MachineProfile& machine) {
  std::string text;
  for (const HoopSize& hoop : machine.hoops) text += hoop_size_text(hoop) + " ";
  return text;
}

TEST(Machines, BuiltInTable) {
  const std::vector<MachineProfile>& machines = machine_table();
  ASSERT_EQ(machines.size(), 90u);
  EXPECT_EQ(machines.front().id, "brother-skitch");
  EXPECT_TRUE(machines.front().tested);
  const MachineProfile& last = machines.back();
  EXPECT_EQ(last.id, "commercial-dst");
  EXPECT_EQ(hoops_text(last), "300x400 200x300 130x180 100x100 ");
  // The default need not be the first hoop of the list.
  EXPECT_EQ(last.default_hoop, (HoopSize{200, 300}));
  EXPECT_EQ(last.min_stitch_mm, 0.4);
  EXPECT_EQ(find_machine("viking-jade-35")->format, std::nullopt);
}

TEST(Machines, FoundByIdOrName) {
  const MachineProfile* machine = find_machine("  brother-pe535 ");
  ASSERT_NE(machine, nullptr);
  EXPECT_EQ(machine->name, "Brother PE535");
  // This compares pointers: both lookups have to lead to the same entry, not to equal copies.
  EXPECT_EQ(find_machine("brother pe535"), machine);
  // Names are matched whatever their case, but ids only as they are written.
  EXPECT_EQ(find_machine("BROTHER-PE535"), nullptr);
  EXPECT_EQ(find_machine(""), nullptr);
  EXPECT_EQ(format_for_extension("PES"), "pes");
  // Case doesn't matter in an extension, but spaces aren't trimmed.
  EXPECT_EQ(format_for_extension("pes "), std::nullopt);
}

TEST(Machines, BadEntriesAreLeftOut) {
  // In turn: a capital in the id, no id, a blank name, a list without one usable hoop, hoops that
  // aren't a list, no hoops, and an entry that isn't an object.
  for (const char* bad :
       {R"({"id": "A", "name": "n", "hoops": ["100x100"]})",
        R"({"id": "", "name": "n", "hoops": ["100x100"]})",
        R"({"id": "a", "name": " ", "hoops": ["100x100"]})",
        R"({"id": "a", "name": "n", "hoops": ["5x5", 3]})", R"({"id": "a", "name": "n", "hoops": "100x100"})",
        R"({"id": "a", "name": "n"})", "[]"}) {
    EXPECT_FALSE(machine_profile_from_json(nlohmann::json::parse(bad))) << bad;
  }
  auto machines = machines_from_json(nlohmann::json::parse(R"({"machines": [
      {"id": "a", "name": "first", "hoops": ["100x100"]}, 7, {"id": "a", "name": "second", "hoops": ["70x70"]}]})"));
  ASSERT_EQ(machines.size(), 1u);
  // The number 7 is skipped, and of two entries with the same id the first one stays.
  EXPECT_EQ(machines[0].name, "first");
}

TEST(Machines, ReadsWhatItCanOfAnEntry) {
  auto read = [](const char* rest) {
    // 100.004x100 is so close to 100x100 that it counts as the same hoop and isn't listed again.
    std::string entry = R"({"id": "a-1", "name": " N ", "hoops": ["100x100", "100.004x100", "130x180"], )";
    return machine_profile_from_json(nlohmann::json::parse(entry + rest + "}")).value();
  };
  MachineProfile machine = read(R"("default_hoop": "130x180", "format": "PES", "min_stitch_mm": 1,
      "link": "Brother-WLAN", "tested": true, "lock": "triangle:0.5:3", "based_on": "b-2")");
  EXPECT_EQ(machine.name, "N");
  EXPECT_EQ(hoops_text(machine), "100x100 130x180 ");
  EXPECT_EQ(machine.default_hoop, (HoopSize{130, 180}));
  EXPECT_EQ(machine.format, "pes");
  EXPECT_EQ(machine.min_stitch_mm, 1.0);
  EXPECT_EQ(machine.link, "brother-wlan");
  EXPECT_TRUE(machine.tested);
  EXPECT_EQ(machine.lock, (LockSpec{LockStyle::Triangle, 0.5, 3}));
  EXPECT_EQ(machine.based_on, "b-2");

  // Each of these values is unusable, yet value() in read() still finds an entry. A default hoop
  // that isn't in the list gives way to the first hoop, a stitch of 1.5 is out of range where 1
  // was taken, and the number 1 doesn't count as true.
  machine = read(R"("default_hoop": "999x999", "format": "svg", "min_stitch_mm": 1.5, "link": "bluetooth",
      "tested": 1, "lock": null, "based_on": "B")");
  EXPECT_EQ(machine.default_hoop, (HoopSize{100, 100}));
  EXPECT_EQ(machine.format, std::nullopt);
  EXPECT_EQ(machine.min_stitch_mm, std::nullopt);
  EXPECT_EQ(machine.link, std::nullopt);
  EXPECT_FALSE(machine.tested);
  EXPECT_EQ(machine.lock, std::nullopt);
  EXPECT_EQ(machine.based_on, std::nullopt);
}

}  // namespace
}  // namespace purnel
