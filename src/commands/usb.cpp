#include "commands/usb.h"

#include <algorithm>

#include "base/error.h"
#include "base/files/paths.h"
#include "base/numbers.h"
#include "base/text/printable.h"
#include "base/text/unicode.h"
#include "commands/steps/design_checks.h"
#include "commands/steps/load_input.h"
#include "commands/steps/messages.h"
#include "delivery/usb.h"
#include "formats/machine_design.h"
#include "output/machine_files.h"
#include "params/machines/machines.h"
#include "platform/drives.h"

namespace purnel {

namespace {

constexpr const char* no_drive = "no USB drive plugged in";

std::string format_of_its_machine(const DocumentSettings& settings) {
  const MachineProfile* machine = settings.machine ? find_machine(*settings.machine) : nullptr;
  return machine && machine->format ? *machine->format : "pes";
}

std::vector<DriveFile> sewn_files(const std::filesystem::path& input,
                                  const std::optional<std::string>& asked) {
  Document document = load_input(input);
  std::string chosen = asked.value_or(format_of_its_machine(document.settings));
  std::optional<std::string_view> format = format_for_extension(chosen);
  if (!format || format == "pen") {
    throw Error(fmt::format("can't write .{} (pes, dst, exp, jef, vp3, pec)", chosen));
  }
  StitchedDesign design = plan_for_sending(document);
  std::vector<DriveFile> files;
  files.push_back(
      {std::string(*format), write_machine_file(design, *format, writer_options(document.settings))});
  for (CompanionFile& file : companion_files(design, *format)) {
    files.push_back({file.extension, std::move(file.bytes)});
  }
  return files;
}

std::vector<DriveFile> unchanged_files(const std::filesystem::path& input,
                                       const std::optional<std::string>& asked) {
  std::string format = format_of(input);
  if (!format_for_extension(format))
    throw Error("send an .svg or a machine file (.pes .dst .exp .jef .vp3 .pec)");
  Bytes bytes = read_input(input);
  format = told_format(bytes, format);
  if (asked && format_for_extension(*asked) != format) {
    throw Error(fmt::format("a machine file is sent as it is: `purnel convert` makes a .{} of it",
                            ascii_lower(*asked)));
  }
  std::vector<DriveFile> files{{format, std::move(bytes)}};
  if (Bytes inf = read_inf_beside(input); !inf.empty()) files.push_back({"inf", std::move(inf)});
  return files;
}

const UsbDrive& drive_called(const std::string& text, const std::vector<UsbDrive>& drives) {
  auto is_meant = [&](const UsbDrive& drive) {
    // Both get a trailing slash, so that it makes no difference.
    return drive.name == text || drive.root / "" == std::filesystem::path(text) / "";
  };
  auto has_label = [&](const UsbDrive& drive) {
    return drive.name.substr(0, drive.name.rfind(" (")) == text;
  };
  auto drive = std::ranges::find_if(drives, is_meant);
  if (drive != drives.end()) return *drive;
  drive = std::ranges::find_if(drives, has_label);
  if (drive == drives.end())
    throw Error(fmt::format("no drive called {}: `purnel usb list` lists them", text));
  if (std::ranges::count_if(drives, has_label) > 1)
    throw Error(
        fmt::format("more than one drive is called {}: add what `purnel usb list` shows behind it", text));
  return *drive;
}

const UsbDrive& only_drive(const std::vector<UsbDrive>& drives) {
  if (drives.empty()) throw Error(no_drive);
  if (drives.size() > 1) throw Error("more than one drive: pick one with --to (`purnel usb list`)");
  return drives.front();
}

}  // namespace

void UsbList::declare(CommandSyntax& syntax) {
  syntax.about = "List the USB drives plugged in";
}

int UsbList::run() const {
  std::vector<UsbDrive> drives = list_usb_drives();
  if (drives.empty()) throw Error(no_drive);
  for (const UsbDrive& drive : drives) {
    std::string room = drive.free ? fmt::format(", {} free", human_size(*drive.free)) : "";
    list("{}  ({}{})", printable(drive.name), printable(path_text(drive.root)), room);
  }
  return 0;
}

void UsbSend::declare(CommandSyntax& syntax) {
  syntax.about =
      "Write a design to the top of a drive: an SVG, sewn in the format its machine reads (or --format), or "
      "a machine file as it is. An EXP gets BERNINA's .inf thread colors beside it";
  syntax.positional("input", input, "An SVG drawing, or a machine file (PES, DST, EXP, JEF, VP3 or PEC)");
  syntax.option("to", to, "The drive: its name or where it's mounted. Without it, the one drive plugged in");
  syntax.option("format", format,
                "The machine file to write (pes, dst, exp, jef, vp3, pec). For an SVG without it: the format "
                "of the machine it's set up for, else PES");
  syntax.flag("eject", eject, "Eject the drive afterwards");
}

int UsbSend::run() const {
  std::vector<UsbDrive> drives = list_usb_drives();
  std::optional<std::string> asked = format;  // ".exp" means "exp"
  if (asked && asked->starts_with('.')) asked->erase(0, 1);
  std::vector<DriveFile> files =
      format_of(input) == "svg" ? sewn_files(input, asked) : unchanged_files(input, asked);
  const UsbDrive& drive = to ? drive_called(*to, drives) : only_drive(drives);
  for (const std::filesystem::path& path : write_to_drive(drive.root, design_name(input), files)) {
    list("wrote {}", printable(path_text(path)));
  }
  if (eject) {
    eject_drive(drive);
    list("ejected {}: you can unplug it", printable(drive.name));
  }
  return 0;
}

void Usb::declare(CommandSyntax& syntax) {
  syntax.about = "Send to a USB stick, or a machine plugged in by its USB cable that shows up as a drive";
  add_commands(syntax, command);
}

int Usb::run() const {
  return std::visit([](const auto& chosen) { return chosen.run(); }, command);
}

}  // namespace purnel
