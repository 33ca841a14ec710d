/*
 * Opens a library and looks up one function; the handle is never closed, so the address stays
 * valid.
 */
#include "base/late_library.h"

#include <dlfcn.h>

namespace purnel {

void* library_function(const char* library, const char* name) {
  void* loaded = ::dlopen(library, RTLD_LAZY | RTLD_LOCAL);
  void* function = loaded ? ::dlsym(loaded, name) : nullptr;
  if (!function) throw MissingLibrary(::dlerror());
  return function;
}

}  // namespace purnel
