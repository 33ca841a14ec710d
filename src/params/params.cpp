/*
 * Lays one set of settings over another.
 */
#include "params/params.h"

#include "params/fields.h"

namespace purnel {

Params merge_params(const Params& base, const Params& over) {
  Params merged = base;
  // Cleared before the loop, which would otherwise lose what `over` sets for them.
  merged.guide.reset();
  merged.via.reset();
  merged.step.reset();
  merged.agent_set.reset();
  merged.letters.reset();
  merged.keep.reset();
  for_each_field([&](std::string_view, auto field) {
    if (over.*field) merged.*field = over.*field;
  });
  return merged;
}

}  // namespace purnel
