#pragma once

#include <chrono>
#include <optional>
#include <string>
#include <vector>

#include "base/bytes.h"
#include "base/error.h"

namespace purnel {

using Instant = std::chrono::steady_clock::time_point;
using Duration = std::chrono::steady_clock::duration;

/// The step lasts as long as the system lets it.
constexpr Instant no_deadline = Instant::max();

/// A deadline passed before its step had finished.
class NoAnswer : public Error {
 public:
  NoAnswer() : Error("no answer in time") {}
};

// An `id` means something to the central alone. UUIDs are text, in lower case with hyphens.

struct BluetoothAdapter {
  std::string id;
};

struct Peripheral {
  std::string id;
};

struct Advertisement {
  std::optional<std::string> local_name;
  std::vector<std::string> services;
};

struct Characteristic {
  std::string id;
  std::string uuid;
};

/// How does this computer find a Bluetooth LE device and exchange values with it?
///
/// The operations stand in the order in which they are used. Each blocks until it is done and throws an
/// `Error` when it fails, or `NoAnswer` when its deadline passes first; a step that has finished counts,
/// however late it is. The clock is the central's too, so whatever is built on it can be tried without
/// waiting.
class BluetoothCentral {
 public:
  virtual ~BluetoothCentral() = default;

  virtual Instant now() = 0;
  virtual void sleep(Duration duration) = 0;

  /// Gets in touch with the system's Bluetooth service.
  virtual void open(Instant deadline) = 0;

  /// Possibly none.
  virtual std::vector<BluetoothAdapter> adapters(Instant deadline) = 0;

  /// Devices that advertise the service are collected from now on; others may be too.
  virtual void start_scan(const BluetoothAdapter& adapter, const std::string& service, Instant deadline) = 0;

  /// The devices that the scan has found so far.
  virtual std::vector<Peripheral> peripherals(Instant deadline) = 0;

  /// What a device last advertised; none when that isn't known.
  virtual std::optional<Advertisement> properties(const Peripheral& peripheral, Instant deadline) = 0;

  virtual void stop_scan(Instant deadline) = 0;

  virtual void connect(const Peripheral& peripheral, Instant deadline) = 0;
  virtual void discover_services(const Peripheral& peripheral, Instant deadline) = 0;

  /// Those of all its services, in a fixed order.
  virtual std::vector<Characteristic> characteristics(const Peripheral& peripheral, Instant deadline) = 0;

  /// Done when the device has acknowledged it. The value may be longer than one packet.
  virtual void write(const Characteristic& characteristic, ByteView value, Instant deadline) = 0;

  /// From the device, never from a cache.
  virtual Bytes read(const Characteristic& characteristic, Instant deadline) = 0;

  /// Also gives up a connection that is still being made.
  virtual void disconnect(const Peripheral& peripheral, Instant deadline) = 0;
};

}  // namespace purnel
