#pragma once

#include <memory>
#include <string>

#include "platform/bluetooth/bus_message.h"
#include "platform/bluetooth/central.h"

namespace purnel {

/// A call that the bus or BlueZ answered with an error.
class BusRefusal : public Error {
 public:
  BusRefusal(const std::string& name, const std::string& message);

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

  /// Gives the reply.
  template <class... Arguments>
  BusMessage call(Instant deadline, const std::string& path, const std::string& interface,
                  const std::string& method, const Arguments&... arguments) {
    BusMessage message(connection_.get(), "org.bluez", path, interface, method);
    (message.write(arguments), ...);
    return reply_to(message, deadline);
  }

  /// Adapters, devices, and what connected devices offer.
  BusObjects objects(Instant deadline);

  BusProperties properties(Instant deadline, const std::string& path, const std::string& interface);

 private:
  struct Close {
    void operator()(sd_bus* bus) const;
  };

  BusMessage reply_to(const BusMessage& message, Instant deadline);

  std::unique_ptr<sd_bus, Close> connection_;
};

}  // namespace purnel
