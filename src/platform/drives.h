#pragma once

// Which removable drives are plugged in, and how one is let go. The system's own programs do the work:
// lsblk, df, and udisksctl or umount.

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

namespace purnel {

/// A mounted, writable file system on a removable or USB-attached disk: a stick, or a machine on its cable.
/// The disk that the system runs from is never one.
struct UsbDrive {
  std::filesystem::path root;  // where it is mounted
  std::string name;            // "KINGSTON (sdb1)", or "USB drive (sdb1)" without a label
  std::optional<std::uint64_t> free;
  std::string device;  // "/dev/sdb1"
};

/// In the order of their names. When the system can't tell, there are none.
std::vector<UsbDrive> list_usb_drives();

/// The bytes that can be written there now; none when the system can't tell.
std::optional<std::uint64_t> free_space(const std::filesystem::path& root);

/// Makes the drive safe to unplug. Throws an `Error` when it stays mounted.
void eject_drive(const UsbDrive& drive);

}  // namespace purnel
