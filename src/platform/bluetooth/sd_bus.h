#pragma once

#include <systemd/sd-bus.h>

#include "base/late_library.h"

// All that Purnel asks of sd-bus, the D-Bus library in libsystemd.

namespace purnel {

PURNEL_LOAD_LATE(systemd, sd_bus_call);
PURNEL_LOAD_LATE(systemd, sd_bus_close_unref);
PURNEL_LOAD_LATE(systemd, sd_bus_error_free);
PURNEL_LOAD_LATE(systemd, sd_bus_is_ready);
PURNEL_LOAD_LATE(systemd, sd_bus_message_append_array);
PURNEL_LOAD_LATE(systemd, sd_bus_message_append_basic);
PURNEL_LOAD_LATE(systemd, sd_bus_message_at_end);
PURNEL_LOAD_LATE(systemd, sd_bus_message_close_container);
PURNEL_LOAD_LATE(systemd, sd_bus_message_enter_container);
PURNEL_LOAD_LATE(systemd, sd_bus_message_exit_container);
PURNEL_LOAD_LATE(systemd, sd_bus_message_new_method_call);
PURNEL_LOAD_LATE(systemd, sd_bus_message_open_container);
PURNEL_LOAD_LATE(systemd, sd_bus_message_peek_type);
PURNEL_LOAD_LATE(systemd, sd_bus_message_read_array);
PURNEL_LOAD_LATE(systemd, sd_bus_message_read_basic);
PURNEL_LOAD_LATE(systemd, sd_bus_message_skip);
PURNEL_LOAD_LATE(systemd, sd_bus_message_unref);
PURNEL_LOAD_LATE(systemd, sd_bus_open_system);
PURNEL_LOAD_LATE(systemd, sd_bus_process);
PURNEL_LOAD_LATE(systemd, sd_bus_wait);

}  // namespace purnel
