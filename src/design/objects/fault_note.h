#pragma once

#include <exception>
#include <new>
#include <string>

#include "base/budget.h"
#include "base/late_library.h"

namespace purnel {

/// What the user reads about an object that had to be left out. To be called while the exception that was
/// the reason is being handled. What is not the object's fault but the run's is thrown on: that the memory or
/// the whole budget is used up, or a library is missing.
std::string fault_note();

/// For work on an object that the design can do without: what is wrong with the object is told when it is
/// stitched. It has a share of the budget. What is the run's fault goes on, as above. Tells whether the work
/// was done.
template <class Work>
bool unless_it_fails(const Work& work) {
  try {
    Budget share = Budget::share();
    work();
    return true;
  } catch (const std::bad_alloc&) {
    throw;
  } catch (const MissingLibrary&) {
    throw;
  } catch (const std::exception&) {
    spend(0);
    return false;
  }
}

}  // namespace purnel
