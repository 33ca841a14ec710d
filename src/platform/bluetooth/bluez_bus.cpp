/*
 * Sends method calls to BlueZ over the system bus and waits for the replies, using sd-bus
 * directly. The constructor opens the connection and finishes its greeting; after that each call
 * builds a message, and `reply_to` sends it and gives back the reply or throws. Deadlines are
 * points in time, turned into a remaining time just before each wait. The connection belongs to
 * the object and is closed with it.
 */
#include "platform/bluetooth/bluez_bus.h"

#include <algorithm>
#include <cstdint>

#include "base/files/files.h"
#include "platform/bluetooth/sd_bus.h"

namespace purnel {

using namespace std::chrono_literals;

namespace {

/// Bluetooth itself gives up on a silent device after 30 s: only a BlueZ that hangs takes this long.
constexpr auto longest_call = 60s;

// Without a deadline, each wait gets its own 60 s, counted from now.
Instant end_of_waiting(Instant deadline) {
  return deadline == no_deadline ? Instant::clock::now() + longest_call : deadline;
}

/// Never 0, which the library takes for its own limit of 25 s.
std::uint64_t microseconds_until(Instant end) {
  // Rounded up, and a deadline already past gives 1 µs, so the count can't turn into a huge
  // unsigned number.
  const auto left = std::chrono::ceil<std::chrono::microseconds>(end - Instant::clock::now());
  return static_cast<std::uint64_t>(std::max(left, 1us).count());
}

int reached(int result) {
  if (result < 0) throw Error("can't reach the system's message bus: " + system_error_text(-result));
  return result;
}

}  // namespace

BusRefusal::BusRefusal(const std::string& name, const std::string& message)
    : Error(message.empty() ? name : message + " (" + name + ")"), name_(name) {}

BluezBus::BluezBus(Instant deadline) {
  sd_bus* bus = nullptr;
  reached(sd_bus_open_system(&bus));
  // Owned before anything below can throw, so a failed greeting still closes it.
  connection_.reset(bus);
  // Left to the first call, the greeting would be waited for beyond that call's time limit.
  const Instant end = end_of_waiting(deadline);
  while (!reached(sd_bus_is_ready(bus))) {
    // Progress was made, and more may be ready: go round again without waiting. The deadline is
    // looked at only once there is nothing to process.
    if (reached(sd_bus_process(bus, nullptr))) continue;
    if (Instant::clock::now() >= end) throw NoAnswer();
    reached(sd_bus_wait(bus, microseconds_until(end)));
  }
}

void BluezBus::Close::operator()(sd_bus* bus) const {
  sd_bus_close_unref(bus);
}

BusObjects BluezBus::objects(Instant deadline) {
  return call(deadline, "/", "org.freedesktop.DBus.ObjectManager", "GetManagedObjects").read_objects();
}

BusProperties BluezBus::properties(Instant deadline, const std::string& path, const std::string& interface) {
  return call(deadline, path, "org.freedesktop.DBus.Properties", "GetAll", interface).read_properties();
}

BusMessage BluezBus::reply_to(const BusMessage& message, Instant deadline) {
  sd_bus_error error{};
  // Frees the error's texts on every way out. The exceptions below are made before that, from
  // copies.
  const std::unique_ptr<sd_bus_error, decltype(sd_bus_error_free)> freeing(&error);
  sd_bus_message* reply = nullptr;
  const std::uint64_t time_limit = microseconds_until(end_of_waiting(deadline));
  if (sd_bus_call(connection_.get(), message.get(), time_limit, &error, &reply) >= 0)
    return BusMessage(reply);

  const std::string name = error.name ? error.name : SD_BUS_ERROR_FAILED;
  // The same exception as for a greeting that takes too long, so callers handle one kind of
  // silence.
  if (name == SD_BUS_ERROR_TIMEOUT) throw NoAnswer();
  if (name == SD_BUS_ERROR_SERVICE_UNKNOWN) {
    throw Error("BlueZ, the system's Bluetooth service, isn't installed or isn't running");
  }
  throw BusRefusal(name, error.message ? error.message : "");
}

}  // namespace purnel
