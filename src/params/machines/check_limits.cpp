/*
 * Holds the adjustable sewing limits as constant tables and reads them from JSON. Each row ties a
 * JSON key, the words shown to a person and a range to one member of `CheckLimits` through a
 * member pointer, so the reader needs no code of its own per limit. `limits_from_json` walks the
 * same groups that `limit_groups` hands out, so a row added to one of the tables can be read from
 * JSON at once. `longest_stitch` has no row and keeps its default here.
 */
#include "params/machines/check_limits.h"

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>

namespace purnel {

namespace {

// Rows that name no `unit` get "mm" from `LimitSpec`. The initializers have to follow the order of
// its members: key, label, unit, help, min, max, value.
constexpr LimitSpec shape_limits[] = {
    {.key = "narrowest_satin",
     .label = "Narrowest satin",
     .help = "Satins narrower than this on average are better as Run, and under it in places they sew thin "
             "and ragged. How narrow a column still sews cleanly depends on your fabric and thread. 0 never "
             "warns.",
     .min = 0,
     .max = 3,
     .value = &CheckLimits::narrowest_satin},
    {.key = "widest_satin",
     .label = "Widest satin",
     .help = "Satin stitches longer than this, not split, get loose and snag.",
     .min = 3,
     .max = 15,
     .value = &CheckLimits::widest_satin},
    {.key = "smallest_fill",
     .label = "Smallest fill",
     .help = "Fills smaller than this across are too small to fill: Run or bigger.",
     .min = 0,
     .max = 10,
     .value = &CheckLimits::smallest_fill},
    {.key = "narrowest_fill",
     .label = "Narrowest fill",
     .help = "Fills narrower than this that could sew as a satin look cleaner as one.",
     .min = 0,
     .max = 10,
     .value = &CheckLimits::narrowest_fill},
    {.key = "smallest_letters",
     .label = "Smallest letters",
     .help = "Lettering sewn as fill with letters shorter than this won't read: Satin, or taller.",
     .min = 0,
     .max = 15,
     .value = &CheckLimits::smallest_letters},
    {.key = "narrowest_gap",
     .label = "Narrowest gap",
     .help = "Holes and gaps in a fill narrower than this close up when sewn.",
     .min = 0,
     .max = 5,
     .value = &CheckLimits::narrowest_gap},
};

// `thickest_thread` names its own unit because it is a length of thread per area, while the other
// two rows are plain lengths.
constexpr LimitSpec thread_limits[] = {
    {.key = "longest_jump",
     .label = "Longest jump",
     .help = "Jumps longer than this with no trim before them leave thread lying loose.",
     .min = 1,
     .max = 50,
     .value = &CheckLimits::longest_jump},
    {.key = "shortest_piece",
     .label = "Shortest piece",
     .help = "Thread between two cuts shorter than this is a piece a trimmer can miss.",
     .min = 0,
     .max = 20,
     .value = &CheckLimits::shortest_piece},
    {.key = "thickest_thread",
     .label = "Thickest thread",
     .unit = "mm/mm²",
     .help = "More thread than this over a square millimetre piles up: about four layers of satin at 20.",
     .min = 5,
     .max = 60,
     .value = &CheckLimits::thickest_thread},
};

constexpr LimitSpec hoop_limits[] = {
    {.key = "hoop_room",
     .label = "Room at edge",
     .help = "Space to leave between the design and the hoop's edge, so the presser foot clears the frame.",
     .min = 0,
     .max = 20,
     .value = &CheckLimits::hoop_room},
};

// These are spans over the arrays above. All of them have static storage, so what `limit_groups`
// returns stays valid for the whole run.
constexpr LimitGroup groups[] = {{"Shapes", shape_limits}, {"Thread", thread_limits}, {"Hoop", hoop_limits}};

}  // namespace

std::span<const LimitGroup> limit_groups() {
  return groups;
}

CheckLimits limits_from_json(const nlohmann::json& value) {
  CheckLimits limits;
  if (!value.is_object()) return limits;
  for (const LimitGroup& group : limit_groups()) {
    for (const LimitSpec& limit : group.limits) {
      auto member = value.find(limit.key);
      if (member == value.end() || !member->is_number()) continue;
      double number = member->get<double>();
      // A number out of range moves to the nearest bound: a `widest_satin` of 20 becomes 15, and
      // one of 1 becomes 3. NaN has to be kept out, because `std::clamp` would pass it on.
      if (std::isfinite(number)) limits.*limit.value = std::clamp(number, limit.min, limit.max);
    }
  }
  return limits;
}

}  // namespace purnel
