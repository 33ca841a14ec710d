#pragma once

#include "commands/arguments/settings_args.h"
#include "document/document.h"
#include "params/machines/machines.h"

namespace purnel {

/// Puts what the command line says over what the design says. Throws an `Error` at the first option that
/// makes no sense; the design is then half changed and of no use.
void validate_settings(const SettingsArgs& args, Document& document);

/// The hoop of a design that is still to be made: the one that was asked for, else the machine's.
HoopSize hoop_of_new_design(const std::optional<HoopSize>& asked, const SettingsArgs& args);

/// Gives `--set` to every object that leaves open what it sets. `validate_settings` does this too; objects
/// that are read anew later, as placing a file does, need it again.
void apply_set_defaults(const SettingsArgs& args, Document& document);

/// Sets a design up for a machine: its hoop (one that the design already has and the machine knows stays
/// when `keep_hoop` is set), its shortest stitch and its lock stitches.
void apply_machine_profile(const MachineProfile& machine, DocumentSettings& settings, bool keep_hoop);

}  // namespace purnel
