#pragma once

#include <sdbus-c++/sdbus-c++.h>

#include <map>
#include <memory>
#include <optional>
#include <string>

#include "platform/bluetooth/central.h"

namespace purnel {

using BusProperties = std::map<std::string, sdbus::Variant>;

/// By path, then by interface.
using BusObjects = std::map<sdbus::ObjectPath, std::map<std::string, BusProperties>>;

/// None when it is missing, or of another type.
template <class Value>
std::optional<Value> bus_property(const BusProperties& properties, const std::string& name) {
  auto found = properties.find(name);
  if (found == properties.end() || !found->second.containsValueOfType<Value>()) return std::nullopt;
  return found->second.get<Value>();
}

/// A call that the bus or BlueZ answered with an error.
class BusRefusal : public Error {
 public:
  explicit BusRefusal(const sdbus::Error& error);

  /// As "org.bluez.Error.NotReady".
  const std::string& name() const { return name_; }

 private:
  std::string name_;
};

/// How is BlueZ asked something, on the system bus, with a deadline?
///
/// Every call blocks, and throws `NoAnswer`, `BusRefusal`, or an `Error` where there is no BlueZ. No signal
/// is listened to, so there is no event loop.
class BluezBus {
 public:
  explicit BluezBus(Instant deadline);

  template <class Result = void, class... Arguments>
  Result call(Instant deadline, const std::string& path, const std::string& interface,
              const std::string& method, const Arguments&... arguments) {
    try {
      auto proxy = sdbus::createProxy(*connection_, "org.bluez", path);
      sdbus::MethodCall message = proxy->createMethodCall(interface, method);
      static_cast<void>((message << ... << arguments));
      sdbus::MethodReply reply = proxy->callMethod(message, time_limit(deadline));
      if constexpr (!std::is_void_v<Result>) {
        Result result;
        reply >> result;
        return result;
      }
    } catch (const sdbus::Error& error) {
      throw_for(error);
    }
  }

  /// Adapters, devices, and what connected devices offer.
  BusObjects objects(Instant deadline);

  BusProperties properties(Instant deadline, const std::string& path, const std::string& interface);

 private:
  static std::chrono::microseconds time_limit(Instant deadline);
  [[noreturn]] static void throw_for(const sdbus::Error& error);

  std::unique_ptr<sdbus::IConnection> connection_;
};

}  // namespace purnel
