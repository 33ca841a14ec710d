#pragma once

#include <sys/types.h>

#include <filesystem>
#include <memory>
#include <string>

#include "commands/environment.h"
#include "support/stand_in_skitch.h"

namespace purnel {

/// A dbus-daemon that this process and its children take for the system's. It reads its rules in `folder`.
class PrivateBus {
 public:
  explicit PrivateBus(const std::filesystem::path& folder);
  ~PrivateBus();
  PrivateBus(const PrivateBus&) = delete;
  PrivateBus& operator=(const PrivateBus&) = delete;

  /// From now on it can be connected to, and says nothing.
  void freeze() const;

 private:
  EnvironmentVariable address_;
  pid_t daemon_ = 0;
};

/// What there is to find, and what became of it.
struct BluetoothWorld {
  bool has_adapter = true;
  bool is_connected = false;  // then it doesn't advertise
  bool is_silent = false;     // it takes the connection, and leaves every write unanswered
  StandInSkitch machine;
  std::string story;  // "scan connect 0001 …"
};

/// Owns org.bluez and answers on a thread of its own; the world may be looked at again once this is gone.
///
/// Before the Skitch "PP1-1234" it lists things to be taken in by: an adapter that is switched off, and a
/// remembered Skitch that is out of reach, with characteristics of the same UUIDs.
class StandInBluez {
 public:
  explicit StandInBluez(BluetoothWorld& world);
  ~StandInBluez();

 private:
  class Service;
  std::unique_ptr<Service> service_;
};

}  // namespace purnel
