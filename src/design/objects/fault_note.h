#pragma once

#include <string>

namespace purnel {

/// What the user reads about an object that had to be left out. To be called while the exception that was
/// the reason is being handled.
std::string fault_note();

}  // namespace purnel
