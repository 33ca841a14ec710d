#pragma once

#include <stdexcept>

// Every library that the program is linked with is loaded by every run, and loading took longer than sewing a
// small drawing. So those that few runs need, for text, pictures and Bluetooth, are loaded when they are
// first called.

namespace purnel {

/// Says what the system's loader said. Not an `Error`, which would pass for a damaged font or picture: like a
/// lack of memory, it ends the run.
class MissingLibrary : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

/// The address of a function in a shared library, which stays loaded. Throws `MissingLibrary`.
void* library_function(const char* library, const char* name);

}  // namespace purnel

#define PURNEL_QUOTED(name) #name

/// Inside `namespace purnel`, stands in for the C function that a library's header has declared as `name`.
/// `library` is one that the folder's packages.cmake loads late. Any call may throw, so a destructor makes
/// one only to give back what the library, loaded by then, has made.
#define PURNEL_LOAD_LATE(library, name)                                   \
  inline constexpr auto name = [](auto... arguments) {                    \
    static const auto function = reinterpret_cast<decltype(&::name)>(     \
        library_function(PURNEL_LIBRARY_##library, PURNEL_QUOTED(name))); \
    return function(arguments...);                                        \
  }
