#pragma once

#include <memory>

#include "platform/bluetooth/central.h"

namespace purnel {

/// The Bluetooth of this computer, through BlueZ; not yet opened.
std::unique_ptr<BluetoothCentral> system_central();

}  // namespace purnel
