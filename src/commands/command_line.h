#pragma once

#include <string>
#include <variant>
#include <vector>

#include "commands/capture.h"
#include "commands/check.h"
#include "commands/convert.h"
#include "commands/fabrics.h"
#include "commands/info.h"
#include "commands/machines.h"
#include "commands/photo.h"
#include "commands/skitch.h"
#include "commands/usb.h"
#include "commands/wlan.h"

namespace purnel {

/// What a run is to do, in the order in which the help lists it.
using Command = std::variant<Convert, Photo, Check, Info, Fabrics, Machines, Capture, Wlan, Usb, Skitch>;

/// Reads the whole command line, the program's own name first. Throws a `CommandLineAnswer` when it asks
/// for help or can't be understood.
Command read_command(const std::vector<std::string>& arguments);

}  // namespace purnel
