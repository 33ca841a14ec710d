#pragma once

#include <memory>

#include "platform/bluetooth/central.h"

namespace purnel {

/// The Bluetooth of this computer, not yet opened.
///
/// Its code is a module, lib/purnel/bluez.so, that is loaded here, so no other command pays for the libraries
/// that it stands on. Throws an `Error` when the module or one of them is missing.
std::unique_ptr<BluetoothCentral> system_central();

}  // namespace purnel
