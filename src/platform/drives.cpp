#include "platform/drives.h"

#include <sys/statvfs.h>

#include <algorithm>
#include <limits>

#include "base/encodings/json.h"
#include "base/files/paths.h"
#include "base/numbers.h"
#include "base/text/unicode.h"
#include "platform/child.h"

namespace purnel {

namespace {

using nlohmann::json;

/// Whatever its exit status; nothing when it can't be run.
std::string output_of(std::vector<std::string> words) {
  try {
    return repaired_utf8(run_child({std::move(words)}).output);
  } catch (const Error&) {
    return {};
  }
}

/// The disks, each with its partitions as "children", which may have children again. Any value may be null.
json block_devices() {
  std::string listing =
      output_of({"lsblk", "--json", "--bytes", "--output", "NAME,PATH,LABEL,MOUNTPOINT,FSAVAIL,RM,RO,TRAN"});
  try {
    return member(parse_json(listing), "blockdevices");
  } catch (const Error&) {
    return {};
  }
}

/// Older versions of lsblk write flags and numbers as texts.
bool flag_of(const json& device, std::string_view column) {
  const json& value = member(device, column);
  return value == true || value == "1";
}

std::optional<std::uint64_t> number_of(const json& device, std::string_view column) {
  const json& value = member(device, column);
  if (value.is_number_unsigned()) return value.get<std::uint64_t>();
  return parse_whole<std::uint64_t>(text_member(device, column));
}

bool holds_the_system(const json& device) {
  return text_member(device, "mountpoint") == "/" ||
         std::ranges::any_of(member(device, "children"), holds_the_system);
}

/// Also a writable device can be mounted so, and lsblk tells only of the device.
bool is_mounted_read_only(const std::string& root) {
  struct statvfs mounted {};
  return ::statvfs(root.c_str(), &mounted) == 0 && (mounted.f_flag & ST_RDONLY);
}

std::optional<UsbDrive> drive_on(const json& device) {
  std::string root = text_member(device, "mountpoint");
  if (!root.starts_with('/') || is_mounted_read_only(root)) return std::nullopt;  // swap has "[SWAP]"
  std::string label(trim(text_member(device, "label"))), name = text_member(device, "name"),
                                                         path = text_member(device, "path");
  return UsbDrive{root, (label.empty() ? "USB drive" : label) + " (" + name + ")",
                  number_of(device, "fsavail"), path.empty() ? "/dev/" + name : path};
}

void add_drives(const json& device, bool on_removable_disk, std::vector<UsbDrive>& drives) {
  if (flag_of(device, "ro")) return;
  bool is_removable = on_removable_disk || flag_of(device, "rm") || text_member(device, "tran") == "usb";
  if (std::optional<UsbDrive> drive = is_removable ? drive_on(device) : std::nullopt) {
    // A volume that spans disks stands under each of them.
    if (std::ranges::count(drives, drive->device, &UsbDrive::device) == 0) drives.push_back(*drive);
  }
  for (const json& part : member(device, "children")) add_drives(part, is_removable, drives);
}

ChildResult unmount(const std::string& device) {
  try {
    return run_child({{"udisksctl", "unmount", "-b", device}});
  } catch (const ChildNotStarted&) {
    return run_child({{"umount", device}});
  }
}

}  // namespace

std::vector<UsbDrive> list_usb_drives() {
  std::vector<UsbDrive> drives;
  for (const json& disk : block_devices()) {
    if (!holds_the_system(disk)) add_drives(disk, false, drives);
  }
  std::ranges::stable_sort(drives, {}, &UsbDrive::name);
  return drives;
}

std::optional<std::uint64_t> free_space(const std::filesystem::path& root) {
  constexpr std::uint64_t block = 1024;
  std::string table = output_of({"df", "-Pk", root.string()});
  std::vector<std::string_view> lines = split(table, '\n');
  if (lines.size() < 2) return std::nullopt;
  std::vector<std::string_view> columns = split_white_space(lines[1]);  // device, size, used, available
  std::optional<std::uint64_t> blocks =
      columns.size() < 4 ? std::nullopt : parse_whole<std::uint64_t>(columns[3]);
  if (!blocks) return std::nullopt;
  return std::min(*blocks, std::numeric_limits<std::uint64_t>::max() / block) * block;
}

void eject_drive(const UsbDrive& drive) {
  ChildResult unmounted =
      with_context("ejecting " + path_text(drive.root), [&] { return unmount(drive.device); });
  if (unmounted.status != 0) {
    std::string reason(trim(repaired_utf8(unmounted.errors)));
    throw Error("couldn't eject it" + (reason.empty() ? "" : " (" + reason + ")"));
  }
  // Only a courtesy: everything is written, and many drives can't be switched off.
  output_of({"udisksctl", "power-off", "-b", drive.device});
}

}  // namespace purnel
