#pragma once

#include <functional>
#include <string>

#include "document/reading/objects.h"

namespace purnel {

/// Whether its stitches were placed by hand, or are to show a picture.
bool has_own_stitches(const SvgTree& tree, const DesignObject& object);

/// That, or its own id names its stitch: then it is sewn, however it looks. A group's says only how.
bool is_asked_for(const SvgTree& tree, const DesignObject& object);

using IsUnseen = std::function<bool(const DesignObject&)>;

/// Takes objects off the list. Gives the first that would have been sewn, or null. It is good until the next
/// call.
const DesignObject* take_unseen(ReadObjects& read, const IsUnseen& is_unseen);

/// The same, but leaves those that were asked for.
const DesignObject* leave_out(const SvgTree& tree, ReadObjects& read, const IsUnseen& is_unseen);

/// " (such as "leaf")", for a note. Nothing for an object whose id doesn't stand in the user's file.
std::string as_example(const DesignObject& object);

}  // namespace purnel
