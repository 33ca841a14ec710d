#include "platform/bluetooth/bluez/bluez_bus.h"

#include <algorithm>
#include <future>
#include <thread>

namespace purnel {

using namespace std::chrono_literals;

namespace {

/// Bluetooth itself gives up on a silent device after 30 s: only a BlueZ that hangs takes this long.
constexpr auto longest_call = 60s;

}  // namespace

BusRefusal::BusRefusal(const sdbus::Error& error)
    : Error(error.getMessage().empty() ? error.getName() : error.getMessage() + " (" + error.getName() + ")"),
      name_(error.getName()) {}

BluezBus::BluezBus(Instant deadline) {
  // The library takes no time limit for this: a bus that stays silent is left to a thread that nobody waits
  // for.
  std::packaged_task connect([] { return sdbus::createSystemBusConnection(); });
  auto connected = connect.get_future();
  std::thread connecting(std::move(connect));
  if (connected.wait_for(time_limit(deadline)) != std::future_status::ready) {
    connecting.detach();
    throw NoAnswer();
  }
  connecting.join();
  try {
    connection_ = connected.get();
  } catch (const sdbus::Error& error) {
    throw Error("can't reach the system's message bus: " + error.getMessage());
  }
}

BusObjects BluezBus::objects(Instant deadline) {
  return call<BusObjects>(deadline, "/", "org.freedesktop.DBus.ObjectManager", "GetManagedObjects");
}

BusProperties BluezBus::properties(Instant deadline, const std::string& path, const std::string& interface) {
  return call<BusProperties>(deadline, path, "org.freedesktop.DBus.Properties", "GetAll", interface);
}

std::chrono::microseconds BluezBus::time_limit(Instant deadline) {
  if (deadline == no_deadline) return longest_call;
  // Never 0, which the library takes for its own limit of 25 s.
  return std::max(std::chrono::ceil<std::chrono::microseconds>(deadline - Instant::clock::now()), 1us);
}

void BluezBus::throw_for(const sdbus::Error& error) {
  if (error.getName() == "org.freedesktop.DBus.Error.Timeout") throw NoAnswer();
  if (error.getName() == "org.freedesktop.DBus.Error.ServiceUnknown") {
    throw Error("BlueZ, the system's Bluetooth service, isn't installed or isn't running");
  }
  throw BusRefusal(error);
}

}  // namespace purnel
