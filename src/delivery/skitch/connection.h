#pragma once

#include "delivery/skitch/codes.h"
#include "delivery/skitch/replies.h"
#include "platform/bluetooth/central.h"

// How does a message get to a connected Skitch, and its reply back?
//
// The machine notifies of nothing: a request is written to one characteristic, and its reply read from
// another after a pause. One exchange ends before the next begins. All throw the central's errors.

namespace purnel {

struct SkitchConnection {
  BluetoothCentral& central;
  Peripheral peripheral;
  Characteristic command;
  Characteristic reply;
};

/// What a user is told about a machine that is connected but says nothing.
constexpr const char* no_reply_message =
    "The machine didn't answer. It's probably not paired: hold the Bluetooth button on the Skitch until it "
    "beeps, then try again straight away.";

/// Gives the whole reply, with its code. One that holds nothing more is an `Error`.
Bytes skitch_request(const SkitchConnection& skitch, SkitchCode code, ByteView payload = {},
                     Instant deadline = no_deadline);

/// Reads the reply and drops it, whatever it is.
void skitch_send_only(const SkitchConnection& skitch, SkitchCode code, ByteView payload = {});

/// Reads nothing.
void skitch_write_only(const SkitchConnection& skitch, SkitchCode code, ByteView payload);

SkitchInfo request_machine_info(const SkitchConnection& skitch);
MachineStatus request_machine_state(const SkitchConnection& skitch, Instant deadline = no_deadline);
SewingProgress request_sewing_progress(const SkitchConnection& skitch);

/// The bytes in which the machine keeps its settings. What each of them means isn't known.
Bytes request_machine_settings(const SkitchConnection& skitch);

}  // namespace purnel
