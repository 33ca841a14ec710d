#include "platform/bluetooth/system_central.h"

#include <dlfcn.h>
#include <sys/stat.h>

#include "base/paths.h"
#include "platform/bluetooth/bluez/module.h"
#include "platform/executable.h"

namespace purnel {

namespace {

/// A copy of the program in a folder that all may write to must not run what a stranger has put beside it.
bool belongs_to(const std::filesystem::path& module, const std::filesystem::path& program) {
  struct stat of_module {
  }, of_program{};
  if (::lstat(module.c_str(), &of_module) != 0 || ::stat(program.c_str(), &of_program) != 0) return false;
  return of_module.st_uid == of_program.st_uid || of_module.st_uid == 0;
}

/// lib/ lies beside the program where it is built, and beside its bin/ where it is installed.
std::filesystem::path find_module() {
  const std::filesystem::path module = "lib/purnel/bluez.so";
  std::optional<std::filesystem::path> program = executable_path();
  if (!program) throw Error("Purnel can't tell where it is installed");
  std::filesystem::path folder = program->parent_path();
  for (const std::filesystem::path& root : {folder, folder.parent_path()}) {
    if (belongs_to(root / module, *program)) return root / module;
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
