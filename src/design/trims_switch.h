#pragma once

#include <cstdlib>

namespace purnel {

/// Whether `PURNEL_TRIMS` asks to be told, on standard error, why the thread is cut where it is.
inline bool reports_cuts() {
  static const bool wanted = std::getenv("PURNEL_TRIMS") != nullptr;
  return wanted;
}

}  // namespace purnel
