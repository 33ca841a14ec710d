#pragma once

#include <exception>
#include <new>
#include <string>

namespace purnel {

/// What the user reads about an object that had to be left out. To be called while the exception that was
/// the reason is being handled.
std::string fault_note();

/// For work on an object that the design can do without: what is wrong with the object is told when it is
/// stitched. A lack of memory is not the object's fault and goes on.
template <class Work>
void unless_it_fails(const Work& work) {
  try {
    work();
  } catch (const std::bad_alloc&) {
    throw;
  } catch (const std::exception&) {
  }
}

}  // namespace purnel
