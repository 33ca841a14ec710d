#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <vector>

#include "base/bytes.h"
#include "base/error.h"

namespace purnel {

/// Another program, and what it is given.
struct ChildCommand {
  std::vector<std::string> words;             // its name, looked up on PATH, then its arguments
  std::optional<ByteView> input = {};         // without it, it finds nothing to read
  std::vector<std::string> environment = {};  // "name=value", over this process's own
};

struct ChildResult {
  /// Of each of the two streams. No child fills our memory.
  static constexpr std::size_t most_bytes = 2 << 20;

  int status = 0;  // 128 and the signal's number when a signal ended it
  std::string output;
  std::string errors;
  bool output_is_cut = false;  // it had more to say, and was ended there
};

/// The program is missing, or may not be run. The message is the system's.
class ChildNotStarted : public Error {
 public:
  using Error::Error;
};

/// Runs a program to its end. No shell reads its words, its three streams are served at once so that it never
/// waits for us, and whatever is thrown, it has been ended and reaped by then. A signal that ends this
/// process ends it too. From any number of threads.
///
/// A child that leaves some of its input unread is no fault, provided that `survive_failed_writes` was
/// called.
ChildResult run_child(const ChildCommand& command);

}  // namespace purnel
