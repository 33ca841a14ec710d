#pragma once

#include <unistd.h>

#include <cerrno>
#include <utility>

#include "base/error.h"
#include "base/files/files.h"

namespace purnel {

/// Throws an `Error` with the system's words for the call that has just failed.
[[noreturn]] inline void throw_system_error() {
  throw Error(system_error_text(errno));
}

/// A file, pipe or socket that is closed whatever happens; `close` tells whether the last bytes arrived.
class OpenFile {
 public:
  /// Takes what the opening call returned, and throws when that was a failure.
  explicit OpenFile(int descriptor) : descriptor_(descriptor) {
    if (descriptor_ < 0) throw_system_error();
  }
  OpenFile(const OpenFile&) = delete;
  OpenFile& operator=(const OpenFile&) = delete;
  ~OpenFile() {
    if (is_open()) ::close(descriptor_);
  }

  bool is_open() const { return descriptor_ >= 0; }
  int descriptor() const { return descriptor_; }
  void close() {
    if (::close(std::exchange(descriptor_, -1)) != 0) throw_system_error();
  }

 private:
  int descriptor_;
};

}  // namespace purnel
