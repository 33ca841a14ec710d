#include "design/order/rail_satins.h"

#include <cstdint>

#include "base/hash.h"
#include "design/objects/fault_note.h"
#include "design/satin/satin_parts.h"
#include "params/fingerprint.h"
#include "stitch/satin/rails/drawn_rails.h"

namespace purnel {

namespace {

/// What has to be alike in a run; where it is cut off and joined is each member's own affair.
std::uint64_t settings_key(const DesignObject& object) {
  Params params = object.params;
  params.trim.reset();
  params.join.reset();
  params.stop.reset();
  params.trim_before.reset();
  Fingerprint fingerprint;
  hash_params(params, fingerprint);
  return fingerprint.finish();
}

bool may_share_a_satin(const DesignObject& object) {
  const Params& params = object.params;
  return params.kind == StitchKind::Satin && !object.groups.empty() && !params.start && !params.end &&
         (!params.colors || params.colors->size() <= 1);
}

}  // namespace

std::optional<Column> column_between_rails(const DesignObject& object) {
  if (!may_be_rails(object)) return std::nullopt;
  // Rails that can't even be looked at are sewn, or left out with a note, one by one.
  std::optional<Column> column;
  unless_it_fails([&] { column = column_from_rails(object.outline.lines, named_rails(object.params)); });
  return column;
}

bool satin_object_test(const DesignObject& object) {
  return may_share_a_satin(object) && column_between_rails(object).has_value();
}

std::vector<std::size_t> satin_object_scan(const std::vector<DesignObject>& objects,
                                           std::span<const std::size_t> order, std::size_t start) {
  std::vector<std::size_t> run;
  if (start >= order.size()) return run;
  const DesignObject& first = objects.at(order[start]);
  if (!may_share_a_satin(first)) return run;
  std::uint64_t key = settings_key(first);
  for (std::size_t index : order.subspan(start)) {
    const DesignObject& object = objects.at(index);
    if (object.edited || (!run.empty() && object.params.trim_before == true) ||
        object.groups != first.groups || object.thread_rgb != first.thread_rgb ||
        settings_key(object) != key || !satin_object_test(object))
      break;
    run.push_back(index);
    if (object.params.trim == true || object.params.stop == true || object.params.join) break;
  }
  if (run.size() < 2) run.clear();
  return run;
}

DesignObject merged_rail_satins(const std::vector<DesignObject>& objects, std::span<const std::size_t> run) {
  DesignObject merged = objects.at(run.front());
  const Params& last = objects.at(run.back()).params;
  merged.params.trim = last.trim;
  merged.params.join = last.join;
  merged.params.stop = last.stop;
  merged.outline.lines.clear();
  for (std::size_t index : run) {
    const std::vector<LinePath>& lines = objects.at(index).outline.lines;
    merged.outline.lines.insert(merged.outline.lines.end(), lines.begin(), lines.end());
    merged.path_groups.push_back(lines.size());
  }
  return merged;
}

}  // namespace purnel
