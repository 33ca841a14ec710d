#pragma once

#include "platform/bluetooth/central.h"

/// The door of the module that this room is built into: a central over BlueZ, which the caller owns.
///
/// The module isn't linked with the program, so of other folders it can use only what stands whole in
/// headers.
extern "C" purnel::BluetoothCentral* new_bluez_central();
