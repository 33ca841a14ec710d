#pragma once

// Every library that the program is linked with is loaded by every run, and loading took longer than sewing a
// small drawing. So those that few runs need, for text and for previews, are loaded when they are first
// called.

namespace purnel {

/// The address of a function in a shared library, which stays loaded. Throws an `Error` when there is none.
void* library_function(const char* library, const char* name);

}  // namespace purnel

#define PURNEL_QUOTED(name) #name

/// Inside `namespace purnel`, stands in for the C function that a library's header has declared as `name`.
#define PURNEL_LOAD_LATE(library, name)                                                      \
  inline constexpr auto name = [](auto... arguments) {                                       \
    static const auto function =                                                             \
        reinterpret_cast<decltype(&::name)>(library_function(library, PURNEL_QUOTED(name))); \
    return function(arguments...);                                                           \
  }
