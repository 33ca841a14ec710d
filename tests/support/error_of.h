#pragma once

#include <string>

#include "base/error.h"

namespace purnel {

/// The message of the `Error` that `work` throws; empty when it throws none.
template <class Work>
std::string error_of(Work&& work) {
  try {
    work();
  } catch (const Error& error) {
    return error.message();
  }
  return "";
}

}  // namespace purnel
