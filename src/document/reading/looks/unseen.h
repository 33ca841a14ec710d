#pragma once

#include <functional>
#include <string>

#include "document/reading/objects.h"

namespace purnel {

/// Whether an object has stitches of its own, or its stitch is named: then it is sewn, however it looks.
bool is_asked_for(const SvgTree& tree, const DesignObject& object);

/// Takes those objects off the list that `is_unseen` holds for and that nobody asked for. Gives the first
/// that would have been sewn, or null. It is good until the next call.
const DesignObject* leave_out(const SvgTree& tree, ReadObjects& read,
                              const std::function<bool(const DesignObject&)>& is_unseen);

/// " (such as "leaf")", for a note. Nothing for an object whose id doesn't stand in the user's file.
std::string as_example(const DesignObject& object);

}  // namespace purnel
