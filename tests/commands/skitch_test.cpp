#include <gtest/gtest.h>

#include "commands/program.h"
#include "commands/stand_in_bluez.h"
#include "platform/bluetooth/system_central.h"

namespace purnel {
namespace {

std::string drawing(const std::string& content) {
  return R"(<svg xmlns="http://www.w3.org/2000/svg" width="200mm" height="200mm" viewBox="0 0 200 200">)" +
         content + "</svg>";
}

class SkitchOverBluez : public testing::Test {
 protected:
  SkitchOverBluez() { purnel.write("d.svg", drawing(R"(<rect x="20" y="30" width="12" height="9"/>)")); }

  ProgramRun skitch(std::vector<std::string> arguments) {
    world.story.clear();
    // A bus of its own, on which no earlier stand-in still owns the name.
    PrivateBus bus(purnel.folder());
    StandInBluez bluez(world);
    arguments.insert(arguments.begin(), "skitch");
    return purnel.run(arguments);
  }

  Program purnel;
  BluetoothWorld world;
};

TEST_F(SkitchOverBluez, TellsWhatTheMachineIsAndDoes) {
  ProgramRun run = skitch({"--name", "pp1", "info"});
  EXPECT_EQ(run.status, 0);
  EXPECT_EQ(run.errors, "scanning for Skitch…\n");
  EXPECT_EQ(run.output,
            "model:    PP1\nserial:   U1234567A\nfirmware: 2.60.3\narea:     100 × 99.5 mm\n"
            "status:   Idle (error 0x0a)\n");
  EXPECT_EQ(world.story, "scan stop connect 0001 0000 0001 disconnect");

  world.is_connected = true;
  EXPECT_EQ(skitch({"status"}).output, "status: Idle (error 0x0a), stitch 4660, -1s\n");
  EXPECT_EQ(world.story, "scan stop 0001 0001 0707 disconnect");
}

TEST_F(SkitchOverBluez, KeepsTheMachinesTextsFromSteeringTheConsole) {
  Bytes info = from_hex(StandInSkitch::info);
  info[41] = 0x1B;
  world.machine.replies["0000"] = hex(info);
  EXPECT_TRUE(skitch({"info"}).output.starts_with("model:    ?PP1\n"));
}

TEST_F(SkitchOverBluez, SendsWhatConvertWrites) {
  ASSERT_EQ(purnel.run({"convert", "d.svg", "-o", "d.pen"}).status, 0);
  std::string pen = purnel.read("d.pen"), chunks;
  ASSERT_GT(pen.size(), 500U);
  for (std::size_t sent = 0; sent < pen.size(); sent += 500) chunks += "1201 ";

  ProgramRun run = skitch({"send", "d.svg", "--sew"});
  EXPECT_EQ(run.status, 0);
  EXPECT_TRUE(run.errors.ends_with("\r  100%\nuploaded\nsewing started\n")) << run.errors;
  EXPECT_EQ(world.story, "scan stop connect 0001 0000 0708 1200 " + chunks + "0705 070A 070E disconnect");
  std::string arrived;
  for (const Bytes& message : world.machine.heard) {
    if (StandInSkitch::code_of(message) == "1201") arrived.append(message.begin() + 6, message.end() - 1);
  }
  EXPECT_EQ(arrived, pen);

  EXPECT_TRUE(skitch({"send", "d.svg", "--trace"}).errors.ends_with("uploaded\ntracing outline\n"));
  EXPECT_TRUE(world.story.ends_with("070A 0C02 0704 disconnect")) << world.story;
  EXPECT_EQ(hex(world.machine.heard.back()), "07 04 00");
}

TEST_F(SkitchOverBluez, TakesADrawingAsWideAsItsArea) {
  for (auto [width, status] : {std::pair{"100", 0}, {"100.1", 1}}) {
    purnel.write("d.svg",
                 drawing(std::string(R"(<path fill="none" stroke="red" stroke-width=".2" d="M50 9h)") +
                         width + R"("/>)"));
    ProgramRun run = skitch({"send", "d.svg"});
    EXPECT_EQ(run.status, status) << run.errors;
  }
}

TEST_F(SkitchOverBluez, StopsAtABadReplyAndDisconnects) {
  struct Case {
    std::string code, reply, last_words;
  };
  for (const auto& [code, reply, last_words] : {
           Case{"0000", hex(Bytes(51, 0)), "Error: short MACHINE_INFO reply (51 bytes)\n"},
           Case{"0000", hex(Bytes(52, 0)), " mm but the machine's area is 0.0 × 0.0 mm\n"},
           Case{"1200", "1200 0B",
                "bytes…\nError: machine rejected the pattern size/checksum (status 0x0b)\n"},
           Case{"070A", "070A FF", "100%\nError: machine rejected the pattern (status 0xff)\n"},
           Case{"0707", hex(Bytes(11, 0)), "Error: short progress reply\n"},
       }) {
    world = {};
    world.machine.replies[code] = reply;
    ProgramRun run = code == "0707" ? skitch({"status"}) : skitch({"send", "d.svg", "--sew"});
    EXPECT_EQ(run.status, 1);
    EXPECT_TRUE(run.errors.ends_with(last_words)) << run.errors;
    EXPECT_TRUE(world.story.ends_with(code + " disconnect")) << world.story;
  }
}

TEST_F(SkitchOverBluez, LeavesTheMachinesPatternToADesignWithoutStitches) {
  purnel.write("empty.svg", drawing(R"(<path d="M5 5h0" fill="red"/>)"));
  ProgramRun run = skitch({"send", "empty.svg", "--sew"});
  EXPECT_EQ(run.status, 1);
  EXPECT_EQ(run.errors,
            "The design has no stitches: it shows no shape with a fill or a stroke.\n"
            "Error: the design has no stitches\n");
  EXPECT_EQ(world.story, "");
}

TEST_F(SkitchOverBluez, LogsSettingsAndShowsWhatChanged) {
  EXPECT_EQ(skitch({"settings", "--log", "s.txt"}).output, "0a 1f ff\n");
  world.machine.replies["0C02"] = "0C02 0A 20";
  EXPECT_EQ(skitch({"settings", "--log", "s.txt", "--label", "speed"}).output,
            "0a [20]\nchanged: bytes [1, 2]\n");
  EXPECT_EQ(purnel.read("s.txt"), "\t0a 1f ff\nspeed\t0a 20\n");

  for (auto [log, output] : {std::pair("\t00\nab\tcd\t[0A] no 100 +20\r\n", "0a 20\n"),
                             {"\t0a 20\n\n", "[0a] [20]\nchanged: bytes [0, 1]\n"},
                             {"\xff\t00\n", "0a 20\n"}}) {
    purnel.write("s.txt", log);
    EXPECT_EQ(skitch({"settings", "--log", "s.txt"}).output, output);
  }
  ProgramRun run = skitch({"settings", "--log", "nowhere/s.txt"});
  EXPECT_EQ(run.status, 1);
  EXPECT_EQ(run.output, "0a 20\n");
}

TEST_F(SkitchOverBluez, SaysWhatIsMissing) {
  EXPECT_TRUE(
      skitch({"--name", "Workshop", "--scan", "0", "info"}).errors.ends_with("No Skitch found nearby.\n"));
  EXPECT_EQ(world.story, "scan stop");
  world.has_adapter = false;
  EXPECT_EQ(skitch({"info"}).errors, "scanning for Skitch…\nError: no Bluetooth adapter found\n");

  const std::string no_start = "scanning for Skitch…\nError: starting Bluetooth\n\nCaused by:\n    ";
  PrivateBus without_bluez(purnel.folder());
  std::string errors = purnel.run({"skitch", "info"}).errors;
  EXPECT_TRUE(errors.starts_with(no_start + "BlueZ")) << errors;
  EnvironmentVariable no_bus("DBUS_SYSTEM_BUS_ADDRESS", "unix:path=/dev/null");
  errors = purnel.run({"skitch", "info"}).errors;
  EXPECT_TRUE(errors.starts_with(no_start + "can't reach")) << errors;
}

TEST_F(SkitchOverBluez, ABusThatNeverGreetsIsGivenUpAtTheDeadline) {
  PrivateBus bus(purnel.folder());
  bus.freeze();
  auto central = system_central();
  EXPECT_THROW(central->open(central->now() + std::chrono::milliseconds(100)), NoAnswer);
}

// Straight at the central: the program would wait its ten seconds.
TEST_F(SkitchOverBluez, ACallEndsAtItsDeadlineAndTheNextOneWorks) {
  world.is_silent = true;
  {
    PrivateBus bus(purnel.folder());
    StandInBluez bluez(world);
    auto central = system_central();
    Peripheral machine{"/org/bluez/hci1/dev_02"};
    central->open(no_deadline);
    central->connect(machine, no_deadline);
    central->discover_services(machine, no_deadline);
    Characteristic command = central->characteristics(machine, no_deadline).at(0);
    Instant start = central->now();
    EXPECT_THROW(central->write(command, Bytes{0, 1}, start + std::chrono::milliseconds(100)), NoAnswer);
    EXPECT_THROW(central->write(command, Bytes{0, 1}, start), NoAnswer);
    EXPECT_LT(central->now() - start, std::chrono::seconds(20));  // the library's own limit is 25 s
    central->disconnect(machine, no_deadline);
  }
  EXPECT_TRUE(world.story.ends_with("0001 disconnect")) << world.story;
}

}  // namespace
}  // namespace purnel
