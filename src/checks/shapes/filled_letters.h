#pragma once

#include <vector>

#include "document/design_object.h"

namespace purnel {

/// Which fills are letters of a word that was turned into paths? One of them that is narrow, such as an "l",
/// is best sewn as the others are. None where no fill is narrower than `narrowest`, in 0.1 mm.
std::vector<char> find_filled_letters(const std::vector<DesignObject>& objects, double narrowest);

}  // namespace purnel
