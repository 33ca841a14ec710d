/*
 * Finds a Skitch by its advertised service, connects to it and makes sure that it answers.
 * connect_skitch sets one deadline for the steps from starting Bluetooth to finding the
 * characteristics; the first answer has its own time. scan_for_skitch stops its scan whether or
 * not it finds a machine, and once one is found, a later failure disconnects it before the error
 * goes on. Tidying up swallows its own errors, so the caller sees the one that came first.
 */
#include "delivery/skitch/connect.h"

#include <algorithm>

#include "base/text/unicode.h"

namespace purnel {

using namespace std::chrono_literals;

namespace {

constexpr const char* skitch_service = "a76eb9e0-f3ac-4990-84cf-3a94d2426b2b";
constexpr const char* reply_characteristic = "a76eb9e1-f3ac-4990-84cf-3a94d2426b2b";
constexpr const char* command_characteristic = "a76eb9e2-f3ac-4990-84cf-3a94d2426b2b";

/// A year. Nobody waits so long, and the clock can still add it.
constexpr std::uint64_t most_scan_seconds = 365 * 24 * 3600;

constexpr auto time_beyond_scan = 28s;  // for all steps up to the discovery of services
constexpr auto search_poll = 300ms;
constexpr auto first_answer_time = 10s;
constexpr auto clean_up_time = 3s;

constexpr const char* looking = "looking for the Skitch";

class NotFound : public Error {
 public:
  NotFound() : Error("No Skitch found nearby.") {}
};

/// Runs a step that takes a deadline; its errors, `NoAnswer` among them, say `what` it was.
template <class Step>
auto with_deadline(Instant deadline, const char* what, Step step) {
  return with_context(what, [&] { return step(deadline); });
}

/// Runs a step that tidies up, and whose failure must not hide what went before.
template <class Step>
void clean_up(BluetoothCentral& central, Step step) {
  try {
    // This needs a new deadline, because the one of the step that failed may have passed already.
    step(central.now() + clean_up_time);
  } catch (const Error&) {
  }
}

BluetoothAdapter first_adapter(BluetoothCentral& central, Instant deadline) {
  auto adapters = with_deadline(deadline, "starting Bluetooth", [&](Instant until) {
    central.open(until);
    return central.adapters(until);
  });
  if (adapters.empty()) throw Error("no Bluetooth adapter found");
  return adapters.front();
}

bool is_wanted(const Advertisement& device, const std::optional<std::string>& name_filter) {
  if (std::ranges::count(device.services, skitch_service) == 0) return false;
  if (!name_filter) return true;
  // With a filter, a device that hasn't told its name doesn't match.
  return device.local_name && to_lower(*device.local_name).find(to_lower(*name_filter)) != std::string::npos;
}

Peripheral watch_for_skitch(BluetoothCentral& central, const std::optional<std::string>& name_filter,
                            Instant scan_end, Instant deadline) {
  auto look = [&](Instant until) -> std::optional<Peripheral> {
    for (const Peripheral& peripheral : central.peripherals(until)) {
      // A device without properties is skipped for now; the next round asks for the peripherals
      // and their properties again.
      std::optional<Advertisement> device = central.properties(peripheral, until);
      if (device && is_wanted(*device, name_filter)) return peripheral;
    }
    return std::nullopt;
  };
  while (true) {
    if (std::optional<Peripheral> found = with_deadline(deadline, looking, look)) return *found;
    // The time is checked after the look, so even a scan of 0 seconds looks once.
    if (central.now() >= scan_end) {
      throw Error("no Skitch found. Is it on, in range, and not connected to the Artspira app?", NotFound());
    }
    central.sleep(search_poll);
  }
}

Peripheral scan_for_skitch(BluetoothCentral& central, const std::optional<std::string>& name_filter,
                           Duration scan, Instant deadline) {
  BluetoothAdapter adapter = first_adapter(central, deadline);
  with_deadline(deadline, looking,
                [&](Instant until) { central.start_scan(adapter, skitch_service, until); });
  auto stop_scan = [&](Instant until) { central.stop_scan(until); };
  try {
    // The scan time starts here, with Bluetooth up and the scan running, so a slow start doesn't
    // shorten it unless the common deadline comes first.
    Peripheral found =
        watch_for_skitch(central, name_filter, std::min(central.now() + scan, deadline), deadline);
    clean_up(central, stop_scan);
    return found;
  } catch (...) {
    clean_up(central, stop_scan);
    throw;
  }
}

Characteristic find_characteristic(const std::vector<Characteristic>& offered, const std::string& uuid) {
  auto found = std::ranges::find(offered, uuid, &Characteristic::uuid);
  if (found == offered.end()) throw Error("characteristic " + uuid + " missing; is this a Brother PP1?");
  return *found;
}

// The order matters: the characteristics are asked for once the machine is connected and its
// services are discovered. Until both are found, `command` and `reply` in the connection are
// blank, and no request can be sent.
void connect_and_discover(SkitchConnection& skitch, Instant deadline) {
  BluetoothCentral& central = skitch.central;
  with_deadline(deadline, "connecting to the Skitch",
                [&](Instant until) { central.connect(skitch.peripheral, until); });
  auto offered = with_deadline(deadline, "asking the Skitch what it does", [&](Instant until) {
    central.discover_services(skitch.peripheral, until);
    return central.characteristics(skitch.peripheral, until);
  });
  skitch.command = find_characteristic(offered, command_characteristic);
  skitch.reply = find_characteristic(offered, reply_characteristic);
}

/// A machine that isn't paired takes the connection, and then says nothing.
void await_first_answer(const SkitchConnection& skitch) {
  // Any reply longer than its code will do, and the state in it is dropped. The time runs from
  // here, so a slow scan or connection takes nothing from it.
  with_context(no_reply_message, [&] {
    with_deadline(skitch.central.now() + first_answer_time, "waiting for the Skitch",
                  [&](Instant until) { request_machine_state(skitch, until); });
  });
}

}  // namespace

SkitchConnection connect_skitch(BluetoothCentral& central, const std::optional<std::string>& name_filter,
                                std::uint64_t scan_seconds) {
  // The number is limited before it becomes a signed count of seconds, in which the largest 64-bit
  // values wouldn't fit.
  std::chrono::seconds scan(std::min(scan_seconds, most_scan_seconds));
  // With a scan of 10 seconds, all steps up to discovery share 38 seconds.
  Instant deadline = central.now() + scan + time_beyond_scan;
  // This stands outside the try, as there is no machine to let go until the scan has found one.
  SkitchConnection skitch{central, scan_for_skitch(central, name_filter, scan, deadline), {}, {}};
  try {
    connect_and_discover(skitch, deadline);
    await_first_answer(skitch);
  } catch (...) {
    disconnect_skitch(skitch);
    throw;
  }
  return skitch;
}

void disconnect_skitch(const SkitchConnection& skitch) {
  clean_up(skitch.central, [&](Instant until) { skitch.central.disconnect(skitch.peripheral, until); });
}

}  // namespace purnel
