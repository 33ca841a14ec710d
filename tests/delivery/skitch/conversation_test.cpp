/*
 * Runs connect_skitch and upload_pattern against a central with its own clock, so tests of long
 * waits finish at once and their times are exact. The central passes writes to a StandInSkitch and
 * takes the replies from it. Most calls go through step(), which adds their name and the
 * milliseconds so far to `story`; the tests compare that text to check order, pauses and cleaning
 * up. Devices, hangs and failures must be set before the conversation starts.
 */
#include <gtest/gtest.h>

#include "delivery/skitch/connect.h"
#include "delivery/skitch/upload.h"
#include "support/stand_in_skitch.h"

namespace purnel {
namespace {

using namespace std::chrono_literals;

/// A central whose time passes only while it sleeps or waits, and that notes what it is asked and when.
struct StandInCentral : BluetoothCentral {
  // Listed by peripherals() once the clock has reached `appears`; without `advertised` it is
  // listed but has no properties.
  struct Device {
    std::optional<Advertisement> advertised;
    Duration appears = 0s;
  };

  std::vector<Device> devices = {{Advertisement{"Brother SKITCH 123", {StandInSkitch::service}}}};
  std::vector<Characteristic> offered = {{"r", StandInSkitch::reply_uuid},
                                         {"c", StandInSkitch::command_uuid}};
  StandInSkitch machine;
  // The name of a step as it stands in `story`, such as "scan" or, for a write, its code "0001". A
  // hang uses up the time until the deadline; `fails_at` fails at once.
  std::string hangs_at;
  std::string fails_at;
  Duration elapsed = 0s;
  std::string story;

  // Notes the step before it can throw, so a step that fails or hangs still ends up in `story`.
  void step(const std::string& name, Instant deadline) {
    story += (story.empty() ? "" : ", ") + name + " " + std::to_string(elapsed / 1ms);
    if (name == fails_at) throw Error("radio trouble");
    if (name != hangs_at) return;
    // now() counts from Instant(), so this puts the clock exactly on the deadline, as if the whole
    // time had been waited.
    elapsed = deadline - Instant();
    throw NoAnswer();
  }

  Instant now() override { return Instant() + elapsed; }
  void sleep(Duration duration) override { elapsed += duration; }
  void open(Instant deadline) override { step("open", deadline); }
  std::vector<BluetoothAdapter> adapters(Instant) override { return {{"radio"}}; }
  void start_scan(const BluetoothAdapter&, const std::string&, Instant deadline) override {
    step("scan", deadline);
  }
  std::vector<Peripheral> peripherals(Instant deadline) override {
    step("look", deadline);
    std::vector<Peripheral> found;
    for (std::size_t i = 0; i < devices.size(); ++i) {
      // The id is the index into `devices`, which properties() turns back into a number.
      if (devices[i].appears <= elapsed) found.push_back({std::to_string(i)});
    }
    return found;
  }
  std::optional<Advertisement> properties(const Peripheral& peripheral, Instant) override {
    return devices.at(std::stoul(peripheral.id)).advertised;
  }
  void stop_scan(Instant deadline) override { step("stop", deadline); }
  void connect(const Peripheral&, Instant deadline) override { step("connect", deadline); }
  void discover_services(const Peripheral&, Instant deadline) override { step("discover", deadline); }
  std::vector<Characteristic> characteristics(const Peripheral&, Instant) override { return offered; }
  void write(const Characteristic&, ByteView value, Instant deadline) override {
    step(StandInSkitch::code_of(value), deadline);
    // Reached only if the step succeeded, so `heard` lacks a message that hung or failed.
    machine.heard.emplace_back(value.begin(), value.end());
  }
  Bytes read(const Characteristic&, Instant deadline) override {
    step("read", deadline);
    return machine.reply();
  }
  void disconnect(const Peripheral&, Instant deadline) override { step("disconnect", deadline); }
};

/// The message and its causes; empty when connecting succeeds.
std::string fault_of_connecting(StandInCentral& central, std::uint64_t scan_seconds) {
  try {
    connect_skitch(central, std::nullopt, scan_seconds);
    return "";
  } catch (const Error& error) {
    std::string text = error.message();
    for (const std::string& cause : error.causes()) text += " < " + cause;
    return text;
  }
}

TEST(ConnectSkitch, LooksUntilTheMachineAppears) {
  StandInCentral central;
  central.devices[0].appears = 400ms;
  // The machine appears at 400 ms and is found by the next look, at 600. The largest number of
  // seconds must not overflow the deadline. The read comes 50 ms after the write.
  connect_skitch(central, std::nullopt, UINT64_MAX);
  EXPECT_EQ(
      central.story,
      "open 0, scan 0, look 0, look 300, look 600, stop 600, connect 600, discover 600, 0001 600, read 650");
}

TEST(ConnectSkitch, LooksForAsLongAsItIsTold) {
  // The time is checked after a look, so 0 seconds still gives one look. With 1 second, the look
  // at 900 ms is followed by a full pause and a last look at 1200.
  for (auto [seconds, story] :
       {std::pair(0U, "open 0, scan 0, look 0, stop 0"),
        {1U, "open 0, scan 0, look 0, look 300, look 600, look 900, look 1200, stop 1200"}}) {
    StandInCentral central;
    central.devices.clear();
    EXPECT_EQ(fault_of_connecting(central, seconds),
              "no Skitch found. Is it on, in range, and not connected to the Artspira app? < No Skitch found "
              "nearby.");
    EXPECT_EQ(central.story, story);
  }
}

TEST(ConnectSkitch, TakesTheFirstWithTheServiceAndTheName) {
  StandInCentral central;
  central.devices = {{std::nullopt},
                     {Advertisement{"Änne's Skitch", {"0000180f-0000-1000-8000-00805f9b34fb"}}},
                     {Advertisement{std::nullopt, {StandInSkitch::service}}},
                     {Advertisement{"PP1", {StandInSkitch::service}}},
                     {Advertisement{"ÄNNE'S SKITCH", {StandInSkitch::service}}}};
  // With no name asked for, the service is enough, even if the device has no name. An empty name
  // asks for some name, which passes over 2. The last one matches part of a name regardless of
  // case, Ä included, and passes over 1, which has the name but not the service.
  EXPECT_EQ(connect_skitch(central, std::nullopt, 0).peripheral.id, "2");
  EXPECT_EQ(connect_skitch(central, "", 0).peripheral.id, "3");
  EXPECT_EQ(connect_skitch(central, "änne's Sk", 0).peripheral.id, "4");
}

TEST(ConnectSkitch, GivesUpOnAStepThatHangsAndLeavesNothingBehind) {
  struct Case {
    std::string step, what, last_step;
  };
  const std::string waiting = std::string(no_reply_message) + " < waiting for the Skitch";
  // After a failed open or scan there is nothing to undo. A hanging look must still stop the scan,
  // and from connect on the machine must be let go, even if connecting itself hung. Waiting for a
  // reply has a deadline of its own, 10 seconds here.
  for (const auto& [step, what, last_step] : {
           Case{"open", "starting Bluetooth", "open 0"},
           Case{"scan", "looking for the Skitch", "scan 0"},
           Case{"look", "looking for the Skitch", "stop 33000"},
           Case{"connect", "connecting to the Skitch", "disconnect 33000"},
           Case{"discover", "asking the Skitch what it does", "disconnect 33000"},
           Case{"0001", waiting, "disconnect 10000"},
           Case{"read", waiting, "disconnect 10000"},
       }) {
    StandInCentral central;
    central.hangs_at = step;
    // Disconnecting fails too, yet the fault reported must be the first one.
    central.fails_at = "disconnect";
    EXPECT_EQ(fault_of_connecting(central, 5), what + " < no answer in time");
    EXPECT_TRUE(central.story.ends_with(last_step)) << central.story;
  }
}

TEST(ConnectSkitch, GoesOnWhenTheScanWontStop) {
  StandInCentral central;
  central.hangs_at = "stop";
  // Stopping gives up after 3 seconds and its failure is not reported; connecting goes on from
  // there.
  EXPECT_EQ(fault_of_connecting(central, 5), "");
  EXPECT_TRUE(central.story.ends_with("connect 3000, discover 3000, 0001 3000, read 3050")) << central.story;
}

TEST(ConnectSkitch, LetsGoOfWhatIsNoSkitch) {
  StandInCentral bare, mute;
  bare.offered.clear();
  EXPECT_EQ(fault_of_connecting(bare, 0),
            "characteristic a76eb9e2-f3ac-4990-84cf-3a94d2426b2b missing; is this a Brother PP1?");
  EXPECT_TRUE(bare.story.ends_with("disconnect 0"));
  // The reply holds just the code of the question and no information, which counts as no reply.
  mute.machine.replies["0001"] = "0001";
  EXPECT_EQ(fault_of_connecting(mute, 0),
            std::string(no_reply_message) + " < waiting for the Skitch < " + no_reply_message);
  EXPECT_TRUE(mute.story.ends_with("disconnect 50"));
}

std::vector<int> progress_of_upload(StandInCentral& central, std::size_t size) {
  PenStream stream;
  stream.bytes.assign(size, 1);
  std::vector<int> percentages;
  // The fields left empty don't matter: this central ignores which characteristic it is given.
  upload_pattern({central, {}, {}, {}}, stream, [&](int percent) { percentages.push_back(percent); });
  return percentages;
}

TEST(UploadPattern, KeepsTheMachinesPauses) {
  StandInCentral central;
  // 1001 bytes make chunks of 500, 500 and 1, so a third, two thirds and all are done. Chunks go
  // out 10 ms apart without a read, and after the last there are 500 ms more before 0705.
  EXPECT_EQ(progress_of_upload(central, 1001), (std::vector{33, 67, 100}));
  EXPECT_EQ(central.story,
            "0708 0, read 50, 1200 50, read 100, 1201 100, 1201 110, 1201 120, 0705 630, read 680, 070A 680, "
            "read 730");
  // After the code 12 00 and a 03 come the length 1001 (E9 03 00 00) and the sum of the bytes,
  // also 1001 because each byte is 1.
  EXPECT_EQ(hex(central.machine.heard.at(1)), "12 00 03 E9 03 00 00 E9 03");
}

TEST(UploadPattern, RoundsHalfAPercentToTheEvenOne) {
  StandInCentral central;
  // Eight chunks of 12.5 % each: 12.5 becomes 12 but 37.5 becomes 38.
  EXPECT_EQ(progress_of_upload(central, 4000), (std::vector{12, 25, 38, 50, 62, 75, 88, 100}));
}

TEST(UploadPattern, MayFillTheAreaToItsEdge) {
  SkitchInfo machine = parse_machine_info(from_hex(StandInSkitch::info)).value();
  // The edges belong to the area: 501 on the right or 4 at the top, one unit further out, is
  // refused.
  EXPECT_NO_THROW(check_design_fits({{-500, 5}, {500, 1000}}, machine));
  EXPECT_THROW(check_design_fits({{-500, 5}, {501, 1000}}, machine), Error);
  EXPECT_THROW(check_design_fits({{-500, 4}, {500, 1000}}, machine), Error);
}

}  // namespace
}  // namespace purnel
