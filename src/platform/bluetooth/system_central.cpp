#include "platform/bluetooth/system_central.h"

#include <dlfcn.h>
#include <sys/stat.h>

#include "base/files/paths.h"
#include "platform/bluetooth/bluez/module.h"
#include "platform/executable.h"

namespace purnel {

namespace {

/// Of a link itself, not of what it leads to.
std::optional<uid_t> owner_of(const std::filesystem::path& path) {
  struct stat attributes;
  if (::lstat(path.c_str(), &attributes) != 0) return std::nullopt;
  return attributes.st_uid;
}

/// A copy of the program in a folder that all may write to must not run what a stranger has put beside it.
/// The folders on the way count too: whoever owns one could swap the module after this look.
bool is_trusted(std::filesystem::path root, const std::filesystem::path& module,
                const std::filesystem::path& program) {
  for (const std::filesystem::path& step : module) {
    std::optional<uid_t> owner = owner_of(root /= step);
    if (!owner || (*owner != 0 && owner != owner_of(program))) return false;
  }
  return true;
}

/// lib/ lies beside the program where it is built, and beside its bin/ where it is installed.
std::filesystem::path find_module() {
  const std::filesystem::path module = "lib/purnel/bluez.so";
  std::optional<std::filesystem::path> program = executable_path();
  if (!program) throw Error("Purnel can't tell where it is installed");
  std::filesystem::path folder = program->parent_path();
  for (const std::filesystem::path& root : {folder, folder.parent_path()}) {
    if (is_trusted(root, module, *program)) return root / module;
  }
  throw Error(path_text(folder.parent_path() / module) +
              " is missing: install Purnel with `cmake --install`");
}

}  // namespace

std::unique_ptr<BluetoothCentral> system_central() {
  // It stays loaded: what it throws may outlive the central.
  void* module = ::dlopen(find_module().c_str(), RTLD_NOW | RTLD_LOCAL);
  void* entry = module ? ::dlsym(module, "new_bluez_central") : nullptr;
  if (!entry) throw Error(::dlerror());
  return std::unique_ptr<BluetoothCentral>(reinterpret_cast<decltype(&new_bluez_central)>(entry)());
}

}  // namespace purnel
