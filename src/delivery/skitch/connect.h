#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "delivery/skitch/connection.h"

// How is a Skitch found and connected to?

namespace purnel {

/// Scans for up to `scan_seconds`, looking at least once, and connects to the first Skitch whose name
/// contains `name_filter` in any case. The machine has answered once when this returns. An `Error` leaves
/// nothing behind: the scan is stopped and the machine let go.
SkitchConnection connect_skitch(BluetoothCentral& central, const std::optional<std::string>& name_filter,
                                std::uint64_t scan_seconds);

/// Lets the machine go, so that its app can have it again. Never fails: nothing could be done about it.
void disconnect_skitch(const SkitchConnection& skitch);

}  // namespace purnel
